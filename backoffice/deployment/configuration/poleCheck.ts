/*
 * Describes the pole form as plain data: where its fields are kept, what the items of its
 * repeating groups hold, and how crews see it all. Short names such as `F1` or `U3` tie the parts
 * together, so a name has to be the same in the places, the form items, the filters and the header
 * templates. The fields and groups go into the record layouts, while `poleCheck` is the form
 * itself.
 */
import { type ConfigElement, type FieldDefinition, type FieldType, UPDATE_DATA } from './element.ts';
import { appButton, carousel, choice, columns, fieldset, groupButton, notes, number, toggle } from './fields.ts';
import { code, groupRow } from './markup.ts';

/**
 * Names the form and is also a step in the path of each field, so both change together here. The
 * list of records in `settings.ts` spells the same name out and has to follow.
 */
const FORM = 'PoleCheck';
const EQUIPMENT = 'PICKLIST_ASSET';
const DEFECT_CLASSES = 'PICKLIST_DEFECT_CLASS';
/**
 * Serves two choices, `F9` for the pole and `U3` for a crossarm, each narrowed by its own kind of
 * defect.
 */
const DEFECTS = 'PICKLIST_DEFECT';
const INSULATORS = 'PICKLIST_INSULATOR';

/** Fields by their names: the place of each, its type, and how messages write a date if not as a moment. */
type Places = Record<string, [path: string, type: FieldType, dateFormat?: string]>;

/**
 * The path counts from the form, so `F1` ends up at `PoleCheck.Pole.Height` below `UPDATE_DATA`.
 * `G1` has the type `auto` because it holds the crossarms, whose own fields are in
 * `poleCheckGroups`.
 */
const places: Places = {
  F1: ['Pole.Height', 'float'],
  F2: ['Pole.Depth', 'float'],
  F3: ['Pole.Tag', 'string'],
  F4: ['Pole.Position', 'string'],
  F5: ['Pole.IsClimbable', 'boolean'],
  F6: ['Check.DoneAt', 'date'],
  F7: ['Defect.Equipment', 'string'],
  F8: ['Defect.Class', 'string'],
  F9: ['Defect.Code', 'string'],
  F10: ['Defect.RepairBy', 'date', 'Y-m-d'],
  F11: ['Defect.CallAt', 'date'],
  F12: ['Defect.Notes', 'string'],
  G1: ['Crossarms', 'auto'],
};

/**
 * Places with two entries leave `dateFormat` undefined; here only `F10` sets it.
 */
export const poleCheckFields: FieldDefinition[] = Object.entries(places).map(([name, [path, type, dateFormat]]) => ({
  name,
  type,
  dateFormat,
  mapping: `${UPDATE_DATA}.${FORM}.${path}`,
}));

/**
 * Each field gets two places: `mapping` counts from the item, `path` from the form. For `U1` in
 * `G1` these are `Height` and `PoleCheck.Crossarms.Height`.
 */
const group = (name: string, path: string, maxCount: number, items: Places) => ({
  name: `${name}Model`,
  maxCount,
  fields: Object.entries(items).map(([field, [mapping, type, dateFormat]]) => ({
    name: field,
    type,
    dateFormat,
    mapping,
    path: `${FORM}.${path}.${mapping}`,
  })),
});

/**
 * Insulators lie within a crossarm: the field `G2` of the first group holds them, and the second
 * group's path therefore starts with `Crossarms`. The form filters `U3` by the path of `U2`, so a
 * new mapping for `DefectClass` also needs changes in `filterBy` and `filterFields`.
 */
export const poleCheckGroups = [
  group('G1', 'Crossarms', 4, {
    U1: ['Height', 'float'],
    U2: ['DefectClass', 'string'],
    U3: ['DefectCode', 'string'],
    U7: ['CheckedOn', 'date', 'Y-m-d'],
    G2: ['Insulators', 'auto'],
  }),
  group('G2', 'Crossarms.Insulators', 12, {
    U4: ['Type', 'string'],
    U5: ['Quantity', 'int'],
    U6: ['IsCracked', 'boolean'],
  }),
];

/** What crews find at a pole, from the ground to the insulators. */
export const poleCheck: ConfigElement[] = [
  {
    obj: FORM,
    op: {
      title: 'Pole check',
      picklist: [EQUIPMENT, DEFECT_CLASSES, DEFECTS, INSULATORS],
      filterFields: {
        F8: [{ picklistName: DEFECTS, elementFieldPath: 'F9', isBaseline: true }],
        'G1.DefectClass': [{ picklistName: DEFECTS, elementFieldPath: 'G1.DefectCode' }],
      },
    },
    value: {
      formPanel: [
        carousel(
          columns(
            [
              number('F1', 'Height (m)', { min: 0, max: 40, precision: 1 }),
              appButton('Measure the pole'),
              { xtype: 'barcode', name: 'F3', label: 'Tag' },
              { xtype: 'datetimepickerfield', name: 'F6', label: 'Checked at' },
            ],
            [
              { ...number('F2', 'Depth in the ground (m)'), readOnly: true },
              { xtype: 'geofield', name: 'F4', label: 'Position' },
              toggle('F5', 'Safe to climb'),
            ],
          ),
          columns(
            [
              choice('F7', 'Equipment', EQUIPMENT),
              { ...choice('F9', 'Defect', DEFECTS), filterBy: 'F8' },
              { xtype: 'timeonlypickerfield', name: 'F11', label: 'Call the owner at' },
            ],
            [
              choice('F8', 'Kind of defect', DEFECT_CLASSES),
              { xtype: 'dateonlypickerfield', name: 'F10', label: 'Repair by' },
            ],
          ),
          [groupButton('G1', 'Crossarms'), notes('F12')],
        ),
      ],
      repeatingGroup: [
        {
          name: 'G1',
          title: 'Crossarms',
          header: groupRow(`Height (m): {U1}<br>Defect: ${code(DEFECTS, 'U3')}`),
          detail: [
            fieldset(
              number('U1', 'Height above ground (m)', { min: 0, precision: 1 }),
              choice('U2', 'Kind of defect', DEFECT_CLASSES),
              {
                ...choice('U3', 'Defect', DEFECTS),
                filterBy: `${FORM}.Crossarms.DefectClass`,
                filterByIsBaseline: false,
              },
              { xtype: 'dateonlypickerfield', name: 'U7', label: 'Checked on' },
              groupButton('G2', 'Insulators'),
            ),
          ],
        },
        {
          name: 'G2',
          title: 'Insulators',
          header: groupRow(`Type: ${code(INSULATORS, 'U4')}<br>Quantity: {U5}`),
          detail: [
            fieldset(choice('U4', 'Type', INSULATORS), number('U5', 'Quantity', { min: 0 }), toggle('U6', 'Cracked')),
          ],
        },
      ],
    },
  },
];
