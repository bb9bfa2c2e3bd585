import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import type { Template } from 'framework/ui/Component';
import { html } from 'framework/ui/markup';

/** Reads a value from a row, or computes one from it. */
type Piece = (row: Record<string, any>) => unknown;

/** What templates can call, by full names. `Markup` goes into the page as it is, everything else as text. */
export type Operations = ReadonlyMap<string, (...values: any[]) => unknown>;

/** `{[Operation(values.Field)]}`, or `{Field}`, which may be followed by a colon and a format. */
const PLACEHOLDER = /\{\[(.*?)\]\}|\{([^\s{}[\]:]+)(?::[^{}]*)?\}/gs;
const CALL = /^\s*([\w.]+)\((.*)\)\s*$/s;
const ARGUMENT = /'([^']*)'|"([^"]*)"|(-?\d+(?:\.\d+)?)|values\.(\w+)|values/g;

/** Compiles a template text to a function: markup in which placeholders stand for the values of a row. */
export function compileTemplate(text: string, operations: Operations): Template {
  const markup: string[] = [];
  const pieces: Piece[] = [];
  let end = 0;
  for (const placeholder of text.matchAll(PLACEHOLDER)) {
    const [whole, call, field] = placeholder;
    markup.push(text.slice(end, placeholder.index));
    pieces.push(field === undefined ? compileCall(call!, operations) : (row) => toText(row[field]));
    end = placeholder.index + whole.length;
  }
  markup.push(text.slice(end));
  return (row) => html(markup as unknown as TemplateStringsArray, ...pieces.map((piece) => piece(row)));
}

/** A call of an unknown operation draws nothing. */
function compileCall(text: string, operations: Operations): Piece {
  const [, name = '', list = ''] = CALL.exec(text) ?? [];
  const operation = operations.get(name);
  if (!operation) return () => undefined;
  const values = Array.from(list.matchAll(ARGUMENT), compileArgument);
  return (row) => operation(...values.map((value) => value(row)));
}

function compileArgument([whole, single, double, number, field]: RegExpExecArray): Piece {
  if (whole === 'values') return (row) => row;
  if (field !== undefined) return (row) => row[field];
  const value = number === undefined ? (single ?? double) : Number(number);
  return () => value;
}

function toText(value: unknown): string | null {
  return value instanceof Date ? DateTimeUtil.getFormattedDateValue(value, 'datetime') : String(value ?? '');
}
