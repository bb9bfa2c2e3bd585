/*
 * Builds the forms for safety, meter readings and follow-up work, and a page that shows the safety
 * answers in the work history. The names of the items are those in `TaskUpdateModel`, and the
 * history page reads the same safety fields through its templates.
 */
import type { ConfigElement, Item } from './element.ts';
import { choice, fieldset, notes, number, toggle } from './fields.ts';
import { check, page } from './markup.ts';

const RESOURCES = 'PICKLIST_RESOURCE';
const WORK_TYPES = 'PICKLIST_WORK_REQUEST_TYPE';

/**
 * Puts all items into a single fieldset. Without a `picklist` the spread adds nothing, so `op`
 * then has no such key.
 */
const form = (obj: string, title: string, items: Item[], picklist?: string[]): ConfigElement => ({
  obj,
  op: { title, ...(picklist && { picklist }) },
  value: { formPanel: [fieldset(...items)] },
});

/** Short forms about what crews find and leave behind on site. */
export const siteForms: ConfigElement[] = [
  form('SiteSafety', 'Safety on site', [
    toggle('SafetyIsSecured', 'Site secured'),
    notes('SafetyNotes', 'What is dangerous'),
  ]),
  {
    obj: 'SiteSafety_WHDetail',
    value: {
      details: [
        page('Safety on site', { 'Site secured': check('SafetyIsSecured'), 'What is dangerous': '{SafetyNotes}' }),
      ],
    },
  },
  form('MeterReading', 'Meter reading', [
    number('MeterReadingValue', 'Reading (kWh)', { min: 0 }),
    notes('MeterAccessNotes', 'How to get to the meter'),
  ]),
  form(
    'FollowUp',
    'Follow-up work',
    [
      choice('ResourceCode', 'Who is needed', RESOURCES),
      choice('WorkRequestType', 'Type of work', WORK_TYPES),
      notes('FollowUpNotes'),
    ],
    [RESOURCES, WORK_TYPES],
  ),
];
