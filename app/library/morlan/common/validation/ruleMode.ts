/** Why the rules of a whole record run, by the numbers that their scripts know. */
export const RULE_MODE = {
  normal: 0,
  preFill: 1,
  postFill: 2,
  refresh: 3,
  hostValidateRequest: 4,
  hostValidateResponse: 5,
} as const;

const EVENT_MODES: { [event: string]: number } = {
  Open: RULE_MODE.preFill,
  Submit: RULE_MODE.postFill,
  Refresh: RULE_MODE.refresh,
  HostValidateRequest: RULE_MODE.hostValidateRequest,
  HostValidateResponse: RULE_MODE.hostValidateResponse,
};

/** Whatever else happens to a form is nothing special. */
export const modeOf = (event = ''): number => EVENT_MODES[event] ?? RULE_MODE.normal;
