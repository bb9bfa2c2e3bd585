/*
 * Shows how a form points out a mistake on a carousel page other than the first: a tap on the
 * button marks a field, colours a dot and has the form show the error.
 */
import 'Morlan/ux/kinds';
import { InputForm } from 'Morlan/ux/InputForm';
import { RecordType } from 'framework/data/RecordType';
import { Button } from 'framework/ui/Button';
import type { Item } from 'framework/ui/factory';
import type { Section } from './section';

const reports = new RecordType({ name: 'Gallery.Report' });

/**
 * Each label is the field's name too, so rewording one also changes what the field is looked up
 * by.
 */
const page = (...labels: string[]): Item => ({
  xtype: 'container',
  scrollable: 'vertical',
  padding: 8,
  items: labels.map((label) => ({ xtype: 'textfield', name: label, label })),
});

function items(): Item[] {
  const form = new InputForm({
    height: 420,
    layout: 'fit',
    items: [
      {
        xtype: 'carousel',
        items: [
          page('Work done', 'Finished at'),
          page('Pole', 'Height', 'Tag', 'Made in', 'Maker', 'Owner', 'Depth', 'Street'),
        ],
      },
    ],
  });
  form.bind({ record: reports.create({}), subject: { formName: 'Report' } });
  const check = new Button({ text: 'Check', ui: 'primary' });
  check.on('tap', () => {
    // Depth must remain a field name on the second page, which the 1 below means, counted from
    // zero. The mark is set first, since showFirstError takes no argument and relies on what the
    // form already holds.
    form.setMarks(new Map([[form.field('Depth')!, { kind: 'error', text: 'Enter the depth in the ground' }]]));
    form.down('carousel')!.colorDot(1, 'var(--danger)', 'To be corrected');
    form.showFirstError();
  });
  return [check, form];
}

export const errors: Section = { name: 'errors', title: 'Errors', items };
