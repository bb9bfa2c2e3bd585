import { app } from 'Mobile/app';

/** Keeps the map of the crew's work on the device. What does that is loaded once there are orders. */
export const OfflineMap = new (class OfflineMap {
  #isStarted = false;

  start(): void {
    app.on('taskRefreshComplete', () => this.#request());
    app.on('taskDetailStoreSynced', () => this.#request());
  }

  async #request(): Promise<void> {
    const { TilesOfWork } = await import('Morlan/common/map/TilesOfWork');
    if (!this.#isStarted) TilesOfWork.start();
    this.#isStarted = true;
    await TilesOfWork.request();
  }
})();
