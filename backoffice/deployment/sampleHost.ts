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

/** What the host answers to a request, if anything. */
export const answerTo = (formName: string, data: Values, calendar: Calendar): HostResponse | undefined =>
  ANSWERS[formName]?.(data, calendar);
