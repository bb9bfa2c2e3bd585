import type { Calendar } from './Calendar.ts';

/** A form that a crew member has filled in about an order. */
export interface SentForm {
  OrderNumber: string;
  ActivityNumber?: string;
  FormId: string;
  FormName: string;
  SubmittedAt: string;
  /** The user name of the crew member. */
  SubmittedBy: string;
  /** What was entered, as it came. */
  data?: unknown;
  /** What was said of its photos. */
  Attachments?: unknown;
}

/** What other crews have done on the order before: `crew3` found out what is wrong, and `crew2` helped out meanwhile. */
export const sentForms = (calendar: Calendar): SentForm[] => [
  {
    OrderNumber: '4190002',
    ActivityNumber: '0001',
    FormId: 'sample-form-1',
    FormName: 'SiteSafety',
    SubmittedAt: calendar.ago(35),
    SubmittedBy: 'crew3',
    data: { SafetyIsSecured: true },
  },
  {
    OrderNumber: '4190002',
    ActivityNumber: '0001',
    FormId: 'sample-form-2',
    FormName: 'JobReport',
    SubmittedAt: calendar.ago(30),
    SubmittedBy: 'crew3',
    data: {
      WorkDoneCode: 'INSPECTED',
      WorkDoneNotes: 'The service fuse has blown. We have none of 80 A with us.',
      WorkFinishedAt: calendar.ago(31),
      IsSupplyOn: false,
      IsSiteSafe: true,
    },
  },
  {
    OrderNumber: '4190002',
    ActivityNumber: '0002',
    FormId: 'sample-form-3',
    FormName: 'JobReport',
    SubmittedAt: calendar.ago(10),
    SubmittedBy: 'crew2',
    data: {
      WorkDoneCode: 'MADE_SAFE',
      WorkDoneNotes: 'A generator supplies the medical device until the fuse is there.',
      WorkFinishedAt: calendar.ago(12),
      IsSupplyOn: false,
      IsSiteSafe: true,
      Materials: [{ MaterialCode: 'CABLE-16', MaterialQuantity: 20 }],
    },
  },
];
