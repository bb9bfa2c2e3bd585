/*
 * Describes one report twice: as a form to fill in and as a page to read. Both use the same field
 * names, so a field added to the form shows up for later readers only if the page gets a row for
 * it too. Each has its own Materials group, opened by a button that carries the group's name, as
 * name in the form and as id on the page.
 */
import type { ConfigElement } from './element.ts';
import { carousel, choice, columns, fieldset, groupButton, notes, number, toggle } from './fields.ts';
import { check, code, groupRow, page, row } from './markup.ts';

const WORK_DONE = 'PICKLIST_WORK_DONE';
const MATERIALS = 'PICKLIST_MATERIAL';
/**
 * Heads each material in both the form and the page, so an item looks the same in either. The
 * string is put together once, when the module loads, but its placeholders stay in it for the
 * client to fill per item: a MaterialQuantity of 3 gives a row that begins with "3 ×", followed by
 * the text of the code.
 */
const MATERIAL_ROW = groupRow(`{MaterialQuantity} × ${code(MATERIALS, 'MaterialCode')}`);

/** What a crew member reports of the work on an order, and how others read it later. */
export const jobReport: ConfigElement[] = [
  {
    obj: 'JobReport',
    op: { title: 'Job report', picklist: [WORK_DONE, MATERIALS] },
    value: {
      formPanel: [
        carousel(
          columns(
            [
              choice('WorkDoneCode', 'Work done', WORK_DONE),
              { xtype: 'datetimepickerfield', name: 'WorkFinishedAt', label: 'Finished at' },
            ],
            [toggle('IsSupplyOn', 'Supply is on'), toggle('IsSiteSafe', 'Site left safe')],
          ),
          [groupButton('Materials', 'Materials used'), notes('WorkDoneNotes')],
        ),
      ],
      repeatingGroup: [
        {
          name: 'Materials',
          title: 'Materials used',
          header: MATERIAL_ROW,
          detail: [
            fieldset(choice('MaterialCode', 'Material', MATERIALS), number('MaterialQuantity', 'Quantity', { min: 1 })),
          ],
        },
      ],
    },
  },
  {
    obj: 'JobReport_WHDetail',
    op: { picklist: [WORK_DONE, MATERIALS] },
    value: {
      details: [
        page('Job report', {
          'Work done': code(WORK_DONE, 'WorkDoneCode'),
          'Finished at': '{WorkFinishedAt}',
          'Supply is on': check('IsSupplyOn'),
          'Site left safe': check('IsSiteSafe'),
          Notes: '{WorkDoneNotes}',
          'Materials used': '<button type="button" class="md-rg" id="Materials">Show materials</button>',
        }),
      ],
      repeatingGroup: [
        {
          name: 'Materials',
          title: 'Materials used',
          header: MATERIAL_ROW,
          detail: row('Material', code(MATERIALS, 'MaterialCode')) + row('Quantity', '{MaterialQuantity}'),
        },
      ],
    },
  },
];
