/*
 * Builds a form whose fields choose codes from pick lists: one from a tree, one from a flat list
 * and one whose entries depend on another field. The entries are set under their names when the
 * module loads, before any form asks for them. An edit goes back into the form's record under the
 * name of its field.
 */
import 'Morlan/ux/kinds';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { RecordType } from 'framework/data/RecordType';
import type { FormPanel } from 'framework/ui/FormPanel';
import { create } from 'framework/ui/factory';
import type { Section } from './section';

/**
 * Entries without a third argument have an undefined FilterKey.
 */
const leaf = (Code: string, Description: string, FilterKey?: string) => ({ Code, Description, FilterKey, leaf: true });

// Leaves may stand at any depth and beside branches: 'OH-C' is a neighbour of 'OH-P', which has
// children of its own. The flat entries after the tree run from M-10 to M-49.
PickListUtil.setEntries('Parts', [
  {
    Code: 'OH',
    Description: 'Overhead line',
    children: [
      {
        Code: 'OH-P',
        Description: 'Pole',
        children: [
          leaf('OH-P-10', 'Wooden pole, 10 m'),
          leaf('OH-P-12', 'Wooden pole, 12 m, with earthing and a plate for the number'),
        ],
      },
      { Code: 'OH-I', Description: 'Insulator', children: [leaf('OH-I-S', 'Suspension insulator')] },
      leaf('OH-C', 'Clamp'),
    ],
  },
  ...Array.from({ length: 40 }, (_, index) => leaf(`M-${index + 10}`, `Meter of size ${index + 10}`)),
]);
PickListUtil.setEntries('Kinds', [leaf('POLE', 'Pole'), leaf('WIRE', 'Wire')]);
// The third argument is a Code from 'Kinds', which the Defect field filters by. For 'POLE' that
// leaves ROT and LEAN, for 'WIRE' only SAG.
PickListUtil.setEntries('Defects', [
  leaf('ROT', 'Rotten at the ground', 'POLE'),
  leaf('LEAN', 'Leaning', 'POLE'),
  leaf('SAG', 'Sagging', 'WIRE'),
]);

const inspection = new RecordType({
  name: 'Gallery.Inspection',
  fields: [{ name: 'Part' }, { name: 'Kind' }, { name: 'Defect' }],
});

function form(): FormPanel {
  // The const assertion keeps the kind as a literal type, which it would lose as a plain string
  // before it is spread into the fields.
  const pickList = { xtype: 'nestedselectlist', displayField: 'CodeAndDescription' } as const;
  const made = create({
    xtype: 'formpanel',
    record: inspection.create({ Part: 'OH-P-12', Kind: 'POLE' }),
    items: [
      {
        xtype: 'fieldset',
        title: 'Inspection',
        items: [
          { ...pickList, id: 'part', name: 'Part', label: 'Part', picklist: 'Parts' },
          { ...pickList, id: 'kind', name: 'Kind', label: 'Kind of part', picklist: 'Kinds', hideClearButton: true },
          { ...pickList, id: 'defect', name: 'Defect', label: 'Defect', picklist: 'Defects', filterBy: 'Kind' },
          { ...pickList, label: 'Read-only', picklist: 'Kinds', value: 'WIRE', readOnly: true },
        ],
      },
    ],
  });
  // The computed key writes just the edited field. It relies on a name, which the three editable
  // fields have and the read-only one lacks.
  made.on('edit', (_, { name, value }) => made.record!.set({ [name!]: value }));
  return made;
}

export const picklists: Section = { name: 'picklists', title: 'Codes', items: () => [form()] };
