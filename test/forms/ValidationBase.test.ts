import { ValidationBase } from 'Morlan/logic/ValidationBase';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import { expect, test } from 'vitest';

test('the first thing said of a field or a group stays until the form is cleared', () => {
  const presenter = new (class extends ValidationBase {})();
  const form = new Root().add({ xtype: 'formpanel' });
  const field = form.add({ xtype: 'textfield', name: 'F1' });
  const group = form.add({ xtype: 'container' }).add({ xtype: 'button', name: 'G7' });
  const show = (kind: 'error' | 'warning') => {
    presenter.setFieldError(field, `${kind} in the field`, kind);
    presenter.setButtonError(group, `${kind} in an item`);
    return [field.mark, group.mark].map((mark) => `${mark!.kind}: ${mark!.text}`);
  };
  show('error');
  expect(show('warning')).toEqual(['error: error in the field', 'error: error in an item']);
  presenter.clearFormErrors(form);
  expect(show('warning')).toEqual(['warning: warning in the field', 'error: warning in an item']);
});
