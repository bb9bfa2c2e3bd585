/*
 * Checks how ValidationBase turns a list of findings into marks on a form's fields and group
 * buttons. The first finding for a name wins, each call replaces what the one before it left, and
 * a name that the form lacks is passed over.
 */
import { ValidationBase } from 'Morlan/logic/ValidationBase';
import { text } from 'Morlan/mobile/common/Localization';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import { expect, test } from 'vitest';
import { configure } from '../configuration/sample';

test('of a field or a group the first thing counts that is said of it, until the next time', () => {
  configure({});
  const presenter = new (class extends ValidationBase {})();
  const form = new Root().add({ xtype: 'formpanel' });
  const fields = ['F1', 'F2'].map((name) => form.add({ xtype: 'textfield', name }));
  const group = form.add({ xtype: 'container' }).add({ xtype: 'button', name: 'G7' });
  const show = (...errors: [name: string, kind: 'error' | 'warning', isInGroup?: boolean][]) => {
    const found = errors.map(([name, kind, isInGroup = false]) => ({
      name,
      kind,
      isInGroup,
      message: `${name} ${kind}`,
    }));
    presenter.setFormErrors(form, found);
    return [...fields, group].map(({ mark }) => mark && `${mark.kind}: ${mark.text}`);
  };
  // G7 is only warned about, but as the finding lies inside the group, its button shows this
  // general error instead of the finding's own kind and text.
  const inGroup = `error: ${text('InvalidGroupData')}`;
  expect(show(['F1', 'error'], ['F1', 'warning'], ['G7', 'warning', true], ['F9', 'error'])).toEqual([
    'error: F1 error',
    undefined,
    inGroup,
  ]);
  expect(show(['F1', 'warning'], ['F2', 'error'])).toEqual(['warning: F1 warning', 'error: F2 error', undefined]);
  expect(show(['G7', 'warning'])).toEqual([undefined, undefined, 'warning: G7 warning']);
});
