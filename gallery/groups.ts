/*
 * Shows repeating groups, poles with bolts inside them, either to be filled in or to be read.
 * Loading the module defines the record types, the sample poles and two descriptions of the same
 * groups. A tap on one of the page's two buttons then calls open, which binds a form to a new
 * record and hands groups and data to Logic. The names 'PoleCheck', 'Poles' and 'Bolts' tie types,
 * data, descriptions and paths together, so they have to change together.
 */
import 'Morlan/ux/kinds';
import { GroupItem } from 'Morlan/common/model/GroupItem';
import type { RepeatingGroup } from 'Morlan/mobile/common/config/ConfigValues';
import { Localization } from 'Morlan/mobile/common/Localization';
import { InputForm } from 'Morlan/ux/InputForm';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import { RecordType } from 'framework/data/RecordType';
import { button, row } from './parts';
import type { Section } from './section';

/**
 * Nothing keeps the returned type, so the call counts for what it does. For 'Poles', the type is
 * named Morlan.model.PolesModel, and its field Number gets the path PoleCheck.Poles.Number.
 */
const define = (name: string, fields: { name: string; type?: 'string' | 'int' | 'boolean' }[]) =>
  RecordType.define({
    name: `Morlan.model.${name}Model`,
    recordClass: GroupItem,
    fields: fields.map((field) => ({ ...field, path: `PoleCheck.${name}.${field.name}` })),
  });

// Bolts has no type because it holds a nested group, not a plain value.
define('Poles', [
  { name: 'Number', type: 'string' },
  { name: 'Height', type: 'int' },
  { name: 'IsLeaning', type: 'boolean' },
  { name: 'Notes', type: 'string' },
  { name: 'Bolts' },
]);
define('Bolts', [
  { name: 'Size', type: 'string' },
  { name: 'Count', type: 'int' },
]);

/**
 * Index 5 gives the number E-2076 (2041 + 35) and the height 10 (9 + 1). Heights run from 9 to 12
 * and start over. The bolts of a pole are a single object, not an array.
 */
const poles = {
  Poles: Array.from({ length: 14 }, (_, index) => ({
    Number: `E-${2041 + 7 * index}`,
    Height: 9 + (index % 4),
    Bolts: { Size: 'M16', Count: 4 },
  })),
};

/**
 * Both descriptions share these templates, whose placeholders are field names. A first pole reads
 * E-2041 and 9 m, its bolts 4 × M16.
 */
const header = {
  Poles: '<b>{Number}</b><br>{Height} m<div class="m-rg-delbtn"></div>',
  Bolts: '{Count} × {Size}<div class="m-rg-delbtn"></div>',
};

/**
 * The button of class md-rg bears the name of the nested group. In the description for reading, a
 * div of the same class bears it as its id.
 */
const filledIn: RepeatingGroup[] = [
  {
    name: 'Poles',
    title: 'Poles',
    header: header.Poles,
    detail: [
      {
        xtype: 'fieldset',
        items: [
          { xtype: 'textfield', name: 'Number', label: 'Number' },
          { xtype: 'numberfield', name: 'Height', label: 'Height' },
          { xtype: 'togglefield', name: 'IsLeaning', label: 'Leaning' },
          { xtype: 'textareafield', name: 'Notes', label: 'Notes' },
          { xtype: 'button', cls: 'md-rg', name: 'Bolts', text: 'Bolts' },
        ],
      },
    ],
  },
  {
    name: 'Bolts',
    title: 'Bolts',
    header: header.Bolts,
    detail: [
      {
        xtype: 'fieldset',
        items: [
          { xtype: 'textfield', name: 'Size', label: 'Size' },
          { xtype: 'numberfield', name: 'Count', label: 'Count' },
        ],
      },
    ],
  },
];

/**
 * Here the detail is a text with placeholders instead of a list of fields.
 */
const read: RepeatingGroup[] = [
  {
    name: 'Poles',
    title: 'Poles',
    header: header.Poles,
    detail: '<p>Number: {Number}</p><p>Height: {Height} m</p><div class="md-rg" id="Bolts">Bolts</div>',
  },
  { name: 'Bolts', title: 'Bolts', header: header.Bolts, detail: '<p>{Count} × {Size}</p>' },
];

Localization.setLocalizedStrings({ AddGroup: 'Add' });

const check = new RecordType({ name: 'Gallery.PoleCheck' });

function open(groups: RepeatingGroup[], readOnly: boolean): void {
  const form = new InputForm();
  form.bind({ record: check.create(poles), subject: { formName: 'PoleCheck' } });
  // The form is made and bound in both cases, but the pane gets it only when the groups can be
  // edited.
  Logic.showRepeatingGroupPane(groups, readOnly ? undefined : form);
  // The last argument is the path of the group, with which the paths of its fields begin.
  Logic.showRepeatingGroupList('Poles', poles.Poles, readOnly, 'PoleCheck.Poles');
}

export const groups: Section = {
  name: 'groups',
  title: 'Groups',
  items: () => [
    row(
      button('Fill in the poles', () => open(filledIn, false)),
      button('Read the poles', () => open(read, true)),
    ),
  ],
};
