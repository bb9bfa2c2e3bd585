/** One object of the configuration. Clients look it up by its name, in whatever letter case. */
export interface ConfigElement {
  obj: string;
  /** Options of the object, such as the title of a form. */
  op?: unknown;
  value: unknown;
}

export type FieldType = 'string' | 'int' | 'float' | 'boolean' | 'date' | 'auto';

export interface FieldDefinition {
  name: string;
  type: FieldType;
  /** Where the value stands in the record's JSON. */
  mapping: string;
  /** How messages write a date, if not as a moment. */
  dateFormat?: string;
  defaultValue?: unknown;
  /** Marks a field of the product's own layout, not one that this deployment added. */
  isBaseline?: boolean;
}

/** Where messages have the values of update forms, each form's below its own name. */
export const UPDATE_DATA = 'OrderUpdate.ActivityUpdateData.UpdateData';

/** A component of a form: its kind and that kind's settings. */
export interface Item {
  xtype: string;
  items?: Item[];
  [setting: string]: unknown;
}
