import { log, logFailure } from 'platform/log';
import { Component, type ComponentConfig } from './Component';
import { watchBirths } from './registry';

/**
 * The class of each kind, by its type name. Every kind adds its own line where it is written:
 * `declare module 'framework/ui/factory' { interface ItemTypes { button: typeof Button } }`.
 */
export interface ItemTypes {
  component: typeof Component;
}

export type Xtype = keyof ItemTypes;

/** What a kind is described by: its type name and the settings that its class takes. */
export type Description<X extends Xtype> = { xtype: X } & Settings[X];

type Settings = { [X in Xtype]: NonNullable<ConstructorParameters<ItemTypes[X]>[0]> };

/** What a description makes. */
export type ComponentOf<X extends Xtype> = [Xtype] extends [X] ? Component : InstanceType<ItemTypes[X]>;

/** A component as it is described. */
export type ItemConfig = { [X in Xtype]: Description<X> }[Xtype];

/** What a container takes: a description, or a component that lives already. */
export type Item = ItemConfig | Component;

export interface ComponentType {
  readonly xtype: string;
  new (config: any): Component;
}

const kinds = new Map<string, ComponentType>();

/** Makes kinds known by their own type names. */
export function registerKinds(...types: ComponentType[]): void {
  for (const type of types) kinds.set(type.xtype, type);
}

/** Binds a name to a kind, as a screen profile does with the names of its screens. */
export function registerAlias(alias: string, type: ComponentType): void {
  kinds.set(alias, type);
}

/** What stands in for an item that can't be made: set by the container, which can hold the item's own items. */
let makeStandIn: (item: ComponentConfig) => Component = (item) => new Component(item);

export function setStandIn(make: typeof makeStandIn): void {
  makeStandIn = make;
}

/** What a stand-in needs to be found, filled and placed. Any other setting may be the one that fails. */
const ESSENTIALS = ['id', 'itemId', 'name', 'label', 'value', 'record', 'hidden', 'docked', 'tab', 'items'];

function essentialsOf(item: object): ComponentConfig {
  return Object.fromEntries(Object.entries(item).filter(([name]) => ESSENTIALS.includes(name)));
}

/** Nothing is left of what was made in vain, however far it had come. */
function discard(component: Component): void {
  try {
    component.destroy();
  } catch {
    Component.prototype.destroy.call(component);
  }
}

/**
 * Makes a component from its description. An unknown kind, or settings that it can't take, are logged, and something
 * stands in as well as it can.
 */
export function create<X extends Xtype>(item: Description<X>): ComponentOf<X>;
export function create<C extends Component>(component: C): C;
export function create(item: Item): Component;
export function create(item: Item): Component {
  const component = item instanceof Component ? item : make(item);
  component.built();
  return component;
}

function make(item: ItemConfig): Component {
  const config = Object(item);
  const Type = kinds.get(config.xtype);
  if (!Type) log('WARN', `There is no component type ${config.xtype}.`);
  const ways = [() => (Type ? new Type(config) : makeStandIn(config)), () => makeStandIn(essentialsOf(config))];
  for (const way of ways) {
    const births = watchBirths();
    try {
      return way();
    } catch (failure) {
      logFailure(`A component of the type ${config.xtype} can't be made`, failure);
      births().forEach(discard);
    }
  }
  return new Component();
}
