import type { Component } from './Component';
import type { ComponentOf, Xtype } from './factory';

/**
 * The ids and item ids that code finds components by, each with the type of what has it. A screen adds its own:
 * `declare module 'framework/ui/ids' { interface Ids { btnsave: Button } }`. Screens that share one all give it the
 * type that they have in common; a selector can say more: `#ordersMap container#taskSummary`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled where the screens are written
export interface Ids {}

/** A selector without its `[name=value]` parts, which can hold any character. */
type Plain<S extends string> = S extends `${infer Before}[${string}]${infer After}` ? Plain<`${Before}${After}`> : S;

type LastWord<S extends string> = S extends `${string} ${infer Rest}` ? LastWord<Rest> : S;

/** The text up to the first sign that ends a name. */
type Name<S extends string> = S extends `${infer Before}${' ' | '.' | '#'}${string}` ? Name<Before> : S;

type UnknownId<S extends string> = S extends `${string}#${infer Rest}`
  ? Exclude<Name<Rest>, keyof Ids> | UnknownId<Rest>
  : never;

type WithId<Word extends string> = Word extends `${string}#${infer Rest}`
  ? Name<Rest> extends keyof Ids
    ? Ids[Name<Rest>]
    : Component
  : Component;

/** A selector that names no unknown id. One that is put together at run time isn't looked at. */
export type Selecting<S extends string> = string extends S
  ? S
  : [UnknownId<Plain<S>>] extends [never]
    ? S
    : `There is no component #${UnknownId<Plain<S>>}`;

/** What a selector finds: the kind that its last word names, or else what has the id. */
export type Selected<S extends string> =
  Name<LastWord<Plain<S>>> extends infer Kind extends Xtype
    ? ComponentOf<Kind>
    : Extract<WithId<LastWord<Plain<S>>>, Component>;
