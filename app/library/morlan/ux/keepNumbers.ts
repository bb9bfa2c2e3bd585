import { truncateDecimals } from 'Morlan/mobile/common/utilities/truncateDecimals';
import type { FieldType } from 'framework/data/fields';
import type { FormPanel } from 'framework/ui/FormPanel';
import { NumberField } from 'framework/ui/NumberField';

/**
 * Has the number fields of a form take what their fields in its record hold: whole numbers, or so many decimals. What is
 * beyond a limit stays, for the rules to judge.
 */
export function keepNumbers(form: FormPanel): void {
  const types = new Map<string | undefined, FieldType | undefined>(
    form.record?.type.fields.map(({ name, type }) => [name, type]),
  );
  for (const field of form.fields) {
    if (!(field instanceof NumberField)) continue;
    field.limitsTyping = false;
    const type = types.get(field.name);
    if (type === 'int') field.keep = Math.floor;
    if (type === 'float') field.keep = (value) => truncateDecimals(value, field.precision);
  }
}
