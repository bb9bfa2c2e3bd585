import { Observable } from 'framework/events/Observable';
import { registerAlias } from 'framework/ui/factory';
import { attempt } from 'platform/log';
import { Controller } from './Controller';
import type { Profile } from './Profile';

/**
 * The events that the whole application hears, with what each carries. Whoever raises one adds its line:
 * `declare module 'framework/application/Application' { interface ApplicationEvents { configLoaded: [] } }`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled where the events are raised
export interface ApplicationEvents {}

/**
 * The controllers that others ask for, by the names of their classes. Each adds its own line, as with the events; of
 * one that phone and tablet specialise it is the class that both have in common.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled where the controllers are written
export interface Controllers {}

export interface ApplicationParts {
  /** That of the device, which serves the whole run. */
  profile?: Profile;
  /** The controllers that every profile has. */
  controllers: readonly (new () => Controller)[];
  /** The application's own launch step. */
  launch?: () => void;
}

/** The one object that owns the client: its controllers, its profile, and the events that all of it hears. */
export class Application extends Observable {
  declare readonly events: { [K in keyof ApplicationEvents]: ApplicationEvents[K] };

  #profile: Profile | undefined;
  readonly #controllers: Controller[] = [];
  readonly #byName = new Map<string, Controller>();

  get profile(): Profile | undefined {
    return this.#profile;
  }

  /** Starts every controller in order, then launches profile, application and controllers. */
  start({ profile, controllers, launch }: ApplicationParts): void {
    this.#profile = profile;
    for (const [alias, view] of Object.entries(profile?.views ?? {})) registerAlias(alias, view);
    for (const Type of [...controllers, ...(profile?.controllers ?? [])]) this.#startController(new Type());
    attempt('Profile.launch', () => profile?.launch());
    attempt('Application.launch', () => launch?.());
    for (const controller of this.#controllers) attempt(`${controller.className}.launch`, () => controller.launch());
  }

  /** Starts a controller that has loaded only now, unless it runs already. */
  startLate(Type: new () => Controller): void {
    if (!this.#controllers.some((controller) => controller instanceof Type)) this.#startController(new Type());
  }

  /** Finds a controller by the name of its class, or of one that this is built on. */
  getController<Name extends keyof Controllers>(name: Name): Controllers[Name] | undefined {
    return this.#byName.get(name) as Controllers[Name] | undefined;
  }

  #startController(controller: Controller): void {
    this.#controllers.push(controller);
    for (let type = controller.constructor; type !== Controller; type = Object.getPrototypeOf(type)) {
      this.#byName.set(type.name, controller);
    }
    attempt(`${controller.className}.init`, () => controller.init());
  }
}
