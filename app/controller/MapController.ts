import type { MapView } from 'Mobile/view/MapView';
import { Controller } from 'framework/application/Controller';

declare module 'framework/application/Application' {
  interface Controllers {
    MapController: MapController;
  }
}

/** Decides what the map shows. Phone and tablet each have their own way of it. */
export class MapController extends Controller {
  protected readonly mapView = this.reference('#tmapview');
  #waiting: ((view: MapView) => void) | undefined;

  override init(): void {
    super.init();
    for (const event of ['maprender', 'painted'] as const) {
      this.control(this.mapView, event, () => this.#goOn());
    }
  }

  /** Does something with the map as soon as it can be seen. What waited for that until now is forgotten. */
  protected whenReady(work: (view: MapView) => void): void {
    this.#waiting = work;
    this.#goOn();
  }

  #goOn(): void {
    const view = this.mapView();
    const work = this.#waiting;
    if (!view?.isReady || !work) return;
    this.#waiting = undefined;
    work(view);
  }
}
