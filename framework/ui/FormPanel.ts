import type { DataRecord } from 'framework/data/DataRecord';
import { attempt, logFailure } from 'platform/log';
import type { Button } from './Button';
import type { Component } from './Component';
import { Container, type ContainerConfig, type ContainerEvents } from './Container';
import { Field, settleFields } from './Field';
import { type Mark, prepareMarks } from './marking';
import { componentOf } from './registry';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    formpanel: typeof FormPanel;
  }
}

/** What a form tells of its fields, so that nobody has to listen to each of them. */
export type FieldNews = 'focus' | 'change' | 'edit' | 'blur';

export type FormPanelEvents<Self> = ContainerEvents<Self> & { [News in FieldNews]: [form: Self, field: Field] };

/**
 * Shows a record in its fields, each of which has the name of one of the record's fields. What the user changes
 * stays in the form: its owner listens to `edit` and writes it into the form's record.
 */
export class FormPanel extends Container {
  declare readonly events: FormPanelEvents<this>;
  static override readonly xtype: string = 'formpanel';

  declare readonly element: HTMLFormElement;

  /** The fields that have taken their values from the present record. */
  #filled = new WeakSet<Field>();
  /** The fields in which the user was typing when the record got another value. */
  readonly #behind = new Set<Field>();
  /** The first marks of a record belong to what the user sees of it at first: they stand there at once. */
  #hasBeenMarked = false;

  /** The record comes after the fields that it fills. */
  constructor({ record, ...config }: ContainerConfig = {}) {
    super(config);
    if (record) this.record = record;
  }

  protected override createElement(): HTMLElement {
    const form = document.createElement('form');
    form.noValidate = true;
    form.addEventListener('submit', (event) => event.preventDefault());
    return form;
  }

  /** The fields in here at any depth, in the order of the form. */
  get fields(): Field[] {
    return fieldsOf(this);
  }

  /** The first field with this name. */
  field(name: string): Field | undefined {
    return this.#named(name)[0];
  }

  /** The browser has an index of all inputs in a form. */
  #named(name: string): Field[] {
    const found = this.element.elements.namedItem(name);
    const inputs = found instanceof RadioNodeList ? ([...found] as Element[]) : [found];
    return inputs.map(componentOf).filter((owner) => owner instanceof Field && owner.name === name) as Field[];
  }

  /** What the fields hold, by their names. */
  get values(): Record<string, any> {
    return Object.fromEntries(this.fields.filter(({ name }) => name).map((field) => [field.name, field.value]));
  }

  override get record(): DataRecord | undefined {
    return super.record;
  }
  /** The fields take the record's values without a word. Without a record they are empty. */
  override set record(record: DataRecord | undefined) {
    this.settle();
    super.record = record;
    this.clearMarks();
    this.#hasBeenMarked = false;
    this.#filled = new WeakSet();
    this.#fill(this.fields);
  }

  /**
   * Ends every edit now. Who sends the record or has it checked calls this first; before the form takes another
   * record, ends or is hidden with the page, it happens by itself.
   */
  settle(): void {
    settleFields(this);
    for (const field of [...this.#behind]) this.catchUp(field);
  }

  /** The user is through with the field: it shows what the record has got meanwhile. */
  catchUp(field: Field): void {
    if (this.#behind.delete(field) && this.record) this.#follow(field, this.record);
  }

  /** What is marked, in the order of the form. */
  get marked(): (Field | Button)[] {
    const lines = this.element.querySelectorAll('.ui-mark');
    const owners = Array.from(lines, ({ parentElement }) => componentOf(parentElement) as Field | Button);
    return owners.filter(({ mark }) => mark);
  }

  /** What has to be put right before the form can be sent. */
  get faulty(): (Field | Button)[] {
    return this.marked.filter(({ mark }) => mark!.kind === 'error');
  }

  /** Says what is the matter with these values, or with what these buttons open, and takes back all else. */
  setMarks(marks: ReadonlyMap<Field | Button, Mark>): void {
    for (const marked of this.marked) if (!marks.has(marked)) marked.mark = undefined;
    prepareMarks(
      Array.from(marks.keys(), ({ element }) => element),
      this.#hasBeenMarked,
    );
    this.#hasBeenMarked = true;
    for (const [marked, mark] of marks) {
      if (marked.mark?.kind !== mark.kind || marked.mark.text !== mark.text) marked.mark = mark;
    }
  }

  clearMarks(): void {
    this.setMarks(new Map());
  }

  override destroy(): void {
    this.settle();
    super.destroy();
  }

  /** A field that comes later takes its value then. One that only moves keeps what the user has typed. */
  protected override received(item: Component): void {
    super.received(item);
    const values = this.record?.data;
    if (values) this.#fill(fieldsOf(item).filter((field) => field.name! in values && !this.#filled.has(field)));
  }

  #fill(fields: readonly Field[]): void {
    const values = this.record?.data ?? {};
    for (const field of fields) {
      if (field.name) show(field, values[field.name]);
      this.#filled.add(field);
    }
  }

  override recordChanged(record: DataRecord, changed: readonly string[]): void {
    super.recordChanged(record, changed);
    for (const field of changed.flatMap((name) => this.#named(name))) this.#follow(field, record);
  }

  /** What the user is typing stays until the field is left. One that holds the same value in its own way keeps that. */
  #follow(field: Field, record: DataRecord): void {
    const name = field.name!;
    const value = record.data[name];
    if (record.type.convert(name, field.value) === value) return;
    if (field.isUnsettled) this.#behind.add(field);
    else show(field, value);
  }
}

function fieldsOf(component: Component): Field[] {
  if (component instanceof Field) return [component];
  return component.parts.flatMap(fieldsOf);
}

/** A field that fails is empty, not left with the value of another record, and the next one gets its own. */
function show(field: Field, value: unknown): void {
  try {
    field.setSilently(value);
  } catch (failure) {
    logFailure(`The field ${field.name} can't show its value`, failure);
    attempt(`${field.className}.setSilently`, () => field.setSilently(undefined));
  }
}
