import { Internationalization } from './Internationalization';
import type { PicklistData } from './model/PicklistModel';

export interface PickListEntry extends Readonly<PicklistData> {
  /** The next level. A leaf has none. */
  readonly children?: readonly PickListEntry[];
}

/** An entry as it stands in a list's file. What is missing is empty, and an entry that isn't marked is no leaf. */
export type PickListSource = { readonly [Name in keyof PicklistData]?: unknown } & {
  readonly children?: readonly PickListSource[] | null;
};

/** Numbers are codes, too, and 0 is one. */
export const isCode = (value: unknown) => (value ?? '') !== '';

const textOf = (value: unknown) => (value === undefined || value === null ? null : String(value));

function read(source: PickListSource): PickListEntry {
  const isLeaf = source.leaf === true;
  return {
    EntryKey: textOf(source.EntryKey),
    Code: textOf(source.Code),
    Description: textOf(source.Description),
    Value: textOf(source.Value),
    FilterKey: textOf(source.FilterKey),
    Aux1: textOf(source.Aux1),
    Aux2: textOf(source.Aux2),
    leaf: isLeaf,
    ...(!isLeaf && { children: (source.children ?? []).map(read) }),
  };
}

/** All entries, each followed by what lies below it. */
function flatten(entries: readonly PickListEntry[]): PickListEntry[] {
  return entries.flatMap((entry) => [entry, ...flatten(entry.children ?? [])]);
}

/** What stands in a column, whose name may come from a script. */
export function columnOf({ children, ...columns }: PickListEntry, name: string): string | boolean | null {
  return Object.hasOwn(columns, name) ? columns[name as keyof PicklistData] : null;
}

/** What is shown of an entry: one of its columns, or code and description. */
export function displayOf(entry: Readonly<PicklistData>, displayField: string): string {
  if (displayField !== 'CodeAndDescription') return textOf(columnOf(entry, displayField)) ?? '';
  return [entry.Code, entry.Description].filter(Boolean).join(' - ');
}

/** A tree of entries that never changes. Of several that fit, the first one counts, whatever its level. */
export class PickList {
  readonly entries: readonly PickListEntry[];
  readonly #all: readonly PickListEntry[];
  #byCode: ReadonlyMap<string | null, PickListEntry> | undefined;

  constructor(entries: readonly PickListSource[]) {
    this.entries = entries.map(read);
    this.#all = flatten(this.entries);
  }

  /** Rules ask for the same few codes again and again. */
  withCode(code: unknown): PickListEntry | undefined {
    this.#byCode ??= new Map(this.#all.toReversed().map((entry) => [entry.Code, entry]));
    return this.#byCode.get(String(code));
  }

  find(column: string, value: unknown, caseSensitive = true): PickListEntry | undefined {
    const fold = (text: string | null) => (caseSensitive ? text : Internationalization.toLocaleUpperCase(text));
    const wanted = fold(String(value));
    return this.#all.find((entry) => fold(textOf(columnOf(entry, column))) === wanted);
  }
}
