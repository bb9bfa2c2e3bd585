import type { DataRecord } from 'framework/data/DataRecord';
import type { Component } from './Component';
import { Container, type ContainerConfig } from './Container';
import { Field } from './Field';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    formpanel: ContainerConfig;
  }
}

/**
 * Shows a record in its fields, each of which has the name of one of the record's fields. What the user changes
 * stays in the form: its owner writes it into the record.
 */
export class FormPanel extends Container {
  static override readonly xtype: string = 'formpanel';

  /** The fields that have taken their values from the present record. */
  #filled = new WeakSet<Field>();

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

  /** What the fields hold, by their names. */
  get values(): Record<string, any> {
    return Object.fromEntries(this.fields.filter(({ name }) => name).map((field) => [field.name, field.value]));
  }

  override get record(): DataRecord | undefined {
    return super.record;
  }
  /** The fields take the record's values without a word. Without a record they are empty. */
  override set record(record: DataRecord | undefined) {
    super.record = record;
    this.#filled = new WeakSet();
    this.#fill(this.fields);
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
      if (field.name) field.setSilently(values[field.name]);
      this.#filled.add(field);
    }
  }

  override recordChanged(record: DataRecord, changed: readonly string[]): void {
    super.recordChanged(record, changed);
    for (const field of this.fields) {
      if (field.name && changed.includes(field.name)) follow(field, record);
    }
  }
}

function fieldsOf(component: Component): Field[] {
  if (component instanceof Field) return [component];
  return component.parts.flatMap(fieldsOf);
}

/** A field that holds the same value in its own way is left as the user has typed it. */
function follow(field: Field, record: DataRecord): void {
  const name = field.name!;
  const value = record.data[name];
  if (record.type.convert(name, field.value, record) !== value) field.setSilently(value);
}
