import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { ChoiceField, type ChoiceFieldConfig, type Option } from 'framework/ui/ChoiceField';
import { List, type ListRoles } from 'framework/ui/List';
import { html, type Markup } from 'framework/ui/markup';
import { Panel } from 'framework/ui/Panel';
import './FieldSelect.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    fieldselect: typeof FieldSelect;
  }
}

class OptionList extends List {
  protected override get roles(): ListRoles {
    return { list: 'listbox', row: 'option', cell: 'none' };
  }
}

/** A field whose options open as a list right under it. However many there are, only those in view are drawn. */
export class FieldSelect extends ChoiceField {
  static override readonly xtype: string = 'fieldselect';

  #panel: Panel | undefined;
  #list: List | undefined;
  readonly #type: RecordType;

  constructor(config: ChoiceFieldConfig) {
    super(config);
    this.#type = new RecordType({ name: 'Option', idField: this.valueField });
  }

  override showPicker(): void {
    this.#list ??= this.#makeList();
    this.#panel ??= this.own(this.#makePanel(this.#list));
    const options = new Store({ type: this.#type });
    options.add(this.options.map((option) => ({ ...option })));
    this.#list.store = options;
    this.#panel.showBeside(this.input, 'top left', 'bottom left');
    // Measures the rows at once: the side on which the list has room depends on them.
    this.#list.redraw();
    const chosen = options.getById(this.value);
    this.#list.selectSilently(chosen);
    if (chosen) this.#list.bringIntoView(chosen);
    this.#list.focus();
  }

  /** Takes the list away: what it offers is out of date. */
  hidePicker(): void {
    this.#panel?.hide();
  }

  /** Draws the rows anew, if they can be seen, after a change of something that they show besides the options. */
  redrawOptions(): void {
    if (this.#panel?.isVisible) this.#list!.redraw();
  }

  /** What stands in the row of an option. */
  protected drawOption(option: Option): Markup {
    return html`${option[this.displayField]}`;
  }

  #makeList(): List {
    const list = new OptionList({ rowTemplate: (option) => this.drawOption(option) });
    list.on('itemtap', (_list, _index, _row, option) => {
      this.#panel!.hide();
      this.selection = option.data;
    });
    return list;
  }

  #makePanel(list: List): Panel {
    const panel = new Panel({
      id: this.id && `${this.id}_overlay`,
      cls: 'tov-tw-field-select-overlay',
      modal: true,
      hideOnMaskTap: true,
      flips: true,
      items: [list],
    });
    panel.on('hiddenchange', (_, hidden) => {
      this.input.ariaExpanded = String(!hidden);
    });
    return panel;
  }
}
