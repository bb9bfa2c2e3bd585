import type { ComponentType } from 'framework/ui/factory';
import type { Controller } from './Controller';

/** One form of the application, for one kind of device. */
export abstract class Profile {
  abstract readonly name: string;
  readonly controllers: readonly (new () => Controller)[] = [];
  /** The profile's own screen for each name that shared code creates one by. */
  readonly views: Readonly<Record<string, ComponentType>> = {};

  launch(): void {}
}
