import { Refusal } from './answer.ts';
import { anObject, anything, type Check, day, flag, list, number, text, time, whole } from './check.ts';
import type { Configuration } from './deployment/Configuration.ts';
import type { FieldDefinition, FieldType } from './deployment/configuration/element.ts';
import type { Values } from './deployment/Order.ts';

/** What the value of a field has to be, by the field's type. */
export const fieldRules: Record<FieldType, Check<unknown>> = {
  string: text,
  int: whole(Number.MIN_SAFE_INTEGER, Number.MAX_SAFE_INTEGER),
  float: number,
  boolean: flag,
  date: time,
  auto: list(anything),
};

const ruleOf = ({ type, dateFormat }: FieldDefinition) => (dateFormat === 'Y-m-d' ? day : fieldRules[type]);

/**
 * Reads the section of a message that holds what the deployment added to a record. It has its place in the layout of
 * that record, whose name is the last step of `path`. Gives every field that stands there by its name, undefined for
 * those that are empty: messages leave them out. Without a section there is nothing to give.
 */
export function readSection(configuration: Configuration, layout: string, path: string, section: unknown): Values {
  if (section === undefined) return {};
  const { fields } = configuration.valueOf(layout) as { fields: FieldDefinition[] };
  const inside = new Map(
    fields.filter(({ mapping }) => mapping?.startsWith(`${path}.`)).map((field) => [field.mapping, field]),
  );
  const places = [...inside.keys()];
  const values: Values = Object.fromEntries([...inside.values()].map(({ name }) => [name, undefined]));
  const read = (part: object, partPath: string): void => {
    for (const [member, value] of Object.entries(part)) {
      const place = `${partPath}.${member}`;
      const field = inside.get(place);
      if (field) values[field.name] = ruleOf(field)(value, `"${place}"`);
      else if (places.some((known) => known.startsWith(`${place}.`))) read(anObject(value, `"${place}"`), place);
      else throw new Refusal(400, `There is no field for "${place}".`);
    }
  };
  const { '@xmlns': namespace, ...content } = anObject(section, `"${path}"`);
  const expected = configuration.namespaceOf(path.slice(path.lastIndexOf('.') + 1));
  if (namespace !== expected) throw new Refusal(400, `"@xmlns" of "${path}" must be ${expected ?? 'left out'}.`);
  read(content, path);
  return values;
}
