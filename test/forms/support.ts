import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import type { FormBinding, FormSubject, InputForm } from 'Morlan/ux/InputForm';
import type { DataRecord } from 'framework/data/DataRecord';
import { type Field, formOf } from 'framework/ui/Field';
import type { ItemConfig } from 'framework/ui/factory';

type Settings = Partial<FormSubject> & Pick<FormBinding, 'repeatingGroup' | 'onEdit'>;

/** Builds a form of these items, or shows another record in one that is there. */
export function build(
  record: DataRecord,
  items: ItemConfig[] | InputForm,
  { repeatingGroup, onEdit, ...subject }: Settings = {},
) {
  const isBuilt = !Array.isArray(items);
  return FormPanelBuilder.buildInputFormPanel({
    panel: { xtype: 'formpanel', items: isBuilt ? [] : items },
    built: isBuilt ? items : undefined,
    record,
    subject: { formName: 'PoleCheck', ...subject },
    repeatingGroup,
    onEdit,
  })!;
}

/** Types at the end of a field, as keys do, on the page where it stands. */
export function type(field: Field, text: string): void {
  const pages = formOf(field)!.down('carousel');
  if (pages) pages.activeItem = pages.cards.find((card) => card.contains(field));
  field.focus();
  for (const letter of text) document.execCommand('insertText', false, letter);
}
