/** What the server decides for a crew member at the sign-in. */
export interface MemberSettings {
  /** 0 none, 1 mandatory, 2 optional, 3 automatic. */
  TimesheetOption: number;
  /** Can the crew member have the orders put into a new sequence? */
  SLR: boolean;
  AutoEnroute: boolean;
  AutoOnsite: boolean;
  /** `SUPERVISOR` marks a supervisor. */
  UserRole: string;
}

const settings: MemberSettings = {
  TimesheetOption: 3,
  SLR: true,
  AutoEnroute: false,
  AutoOnsite: false,
  UserRole: 'CREW',
};

const member = (logonID: string, name: string, { isPasswordExpired = false, hasShift = true } = {}) => ({
  logonID,
  password: logonID,
  isPasswordExpired,
  hasShift,
  name,
  settings,
});

/** The crew members of Tarnbridge Electric, the utility of an invented town. */
export const crew = [
  member('crew1', 'Maya Lindqvist'),
  member('crew2', 'Tom Okafor', { hasShift: false }),
  member('crew3', 'Ruth Hartley', { isPasswordExpired: true }),
];
