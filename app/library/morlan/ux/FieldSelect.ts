import { ChoiceField, type Option } from 'framework/ui/ChoiceField';
import { showText } from 'framework/ui/markup';
import { Panel } from 'framework/ui/Panel';
import './FieldSelect.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    fieldselect: typeof FieldSelect;
  }
}

const NEIGHBOUR = { ArrowDown: 'nextElementSibling', ArrowUp: 'previousElementSibling' } as const;

/** A field whose options open as a list right under it. */
export class FieldSelect extends ChoiceField {
  static override readonly xtype: string = 'fieldselect';

  #list: Panel | undefined;

  override showPicker(): void {
    this.#list ??= this.own(this.#makeList());
    const rows = this.options.map((option) => this.#makeRow(option));
    this.#list.element.replaceChildren(...rows);
    this.#list.showBeside(this.input, 'top left', 'bottom left');
    (rows.find((row) => row.ariaSelected === 'true') ?? rows[0])?.focus();
  }

  #makeList(): Panel {
    const list = new Panel({
      id: this.id && `${this.id}_overlay`,
      cls: 'tov-tw-field-select-overlay',
      scrollable: 'vertical',
      modal: true,
      hideOnMaskTap: true,
    });
    list.element.role = 'listbox';
    list.element.addEventListener('keydown', moveFocus);
    list.on('hiddenchange', (_, hidden) => {
      this.input.ariaExpanded = String(!hidden);
    });
    return list;
  }

  #makeRow(option: Option): HTMLElement {
    const row = document.createElement('button');
    row.type = 'button';
    row.role = 'option';
    row.ariaSelected = String(option === this.selection);
    showText(row, String(option[this.displayField]));
    row.addEventListener('click', () => {
      this.#list!.hide();
      this.selection = option;
    });
    return row;
  }
}

function moveFocus(event: KeyboardEvent): void {
  const neighbour = NEIGHBOUR[event.key as keyof typeof NEIGHBOUR];
  if (!neighbour) return;
  event.preventDefault();
  (document.activeElement![neighbour] as HTMLElement | null)?.focus();
}
