import { DataRecord } from 'framework/data/DataRecord';
import type { FieldDefinition } from 'framework/data/fields';

/** The record of a form that the crew fills in; the `recordClass` of every type of such records. */
export class FormBaseModel<Data extends object = any> extends DataRecord<Data> {
  /** The configuration object with the form's settings, where it isn't the one named by `FormName`. It isn't stored. */
  formObjName: string | null = null;
}

/** A photo that belongs to a form. */
export interface FormAttachment {
  FileName: string;
  Url: string;
  Size: number;
  Downloaded: boolean;
}

/** Texts of a message's fixed layout, which stand in its part `path` under their own names and can be missing. */
export const baselineTexts = <Name extends string>(path: string, ...names: Name[]): FieldDefinition<Name>[] =>
  names.map((name) => ({ name, type: 'string', allowNull: true, mapping: `${path}.${name}`, isBaseline: true }));
