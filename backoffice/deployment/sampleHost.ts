import type { Calendar } from './Calendar.ts';
import type { Values } from './Order.ts';

/** What the utility's own systems tell a crew member. */
export interface HostResponse {
  OrderNumber?: string;
  ActivityNumber?: string;
  SubjectLine?: string;
  IsHighPriority?: boolean;
  /** The form that shows it, by its name without "_Detail". */
  FormName?: string;
  /** What the form shows, by the names of forms. */
  HostData?: object;
  /** "1" when a form may be sent as it is, "0" when not. */
  ValidationStatus?: '0' | '1';
  /** The id of the request that asked about the form. */
  InResponseTo?: string;
}

const answer = (SubjectLine: string, WorkRequestAnswer: object): HostResponse => ({
  SubjectLine,
  FormName: 'WorkRequestAnswer',
  HostData: { WorkRequestAnswer },
});

/** By the names of the request forms. */
const ANSWERS: { [formName: string]: (data: Values, calendar: Calendar) => HostResponse } = {
  WorkRequest: (_, calendar) =>
    answer('Follow-up work is planned', {
      AnswerText: 'A crew has been booked. Leave the site safe until then.',
      AnswerPlannedAt: calendar.on(1, 120),
    }),
  PartRequest: ({ PartNumber, PartQuantity }, calendar) =>
    answer('Your parts are on their way', {
      AnswerText: `${PartQuantity} × ${PartNumber} will be at the depot.`,
      AnswerPlannedAt: calendar.on(1),
    }),
};

const AMPERES = { planned: 80, possible: 200 };

/** The planning of the network looks at what a house is to draw. Where that needs a new cable, it takes weeks. */
export function validate(InResponseTo: string, { LoadFuse, LoadCurrent }: Values): HostResponse | undefined {
  const load = Math.max(Number(LoadFuse ?? 0), Number(LoadCurrent ?? 0));
  if (load > AMPERES.possible) return undefined;
  const isPlanned = load <= AMPERES.planned;
  const LoadFindingText = isPlanned
    ? `The cable carries ${load} A.`
    : `The cable carries ${AMPERES.planned} A at most.`;
  return {
    SubjectLine: isPlanned ? 'Form approved' : 'Form not approved',
    FormName: 'LoadFinding',
    HostData: { LoadFinding: { LoadFindingText } },
    ValidationStatus: isPlanned ? '1' : '0',
    InResponseTo,
  };
}

/** What the host answers to a request, if anything. */
export const answerTo = (formName: string, data: Values, calendar: Calendar): HostResponse | undefined =>
  Object.hasOwn(ANSWERS, formName) ? ANSWERS[formName]!(data, calendar) : undefined;
