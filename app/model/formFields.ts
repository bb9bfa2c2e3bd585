import type { FieldDefinition } from 'framework/data/fields';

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
