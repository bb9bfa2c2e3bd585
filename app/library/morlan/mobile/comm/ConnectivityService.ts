import { app } from 'Mobile/app';
import { Logger } from 'Morlan/mobile/common/Logger';
import { network } from 'platform/Network';
import { Comm } from './Comm';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The network has gone, or is back. */
    connectivityChanged: [isConnected: boolean];
  }
}

/** While a device sleeps, its notice that the network is back can get lost. */
const RECHECK_INTERVAL = 10_000;

/** Stops the queue when the network goes and lets it go on when it returns. */
export const ConnectivityService = new (class ConnectivityService {
  #recheck: ReturnType<typeof setInterval> | undefined;

  onlineHandler(): void {
    Logger.info('onlineHandler will start the timer');
    Comm.setNetworkConnectivity(true);
    Comm.restartTimer();
    app.fire('connectivityChanged', true);
  }

  offlineHandler(): void {
    Logger.info('offlineHandler will stop the timer');
    Comm.setNetworkConnectivity(false);
    Comm.stopTimer();
    app.fire('connectivityChanged', false);
    clearInterval(this.#recheck);
    this.#recheck = setInterval(() => this.checkConnectivity(), RECHECK_INTERVAL);
  }

  checkConnectivity(): void {
    Logger.info(`CheckConnectivity: type = ${network.type}`);
    if (network.type === 'none') return;
    clearInterval(this.#recheck);
    this.onlineHandler();
  }
})();
