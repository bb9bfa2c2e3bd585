import { app } from 'Mobile/app';
import { ORDER_STATE, type Order, type TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { USER_STATE } from 'Mobile/model/UserSessionModel';
import { findStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { StoreBase } from 'framework/data/StoreBase';
import { getSession } from './login/session';
import { isState } from './task/orders';
import { getActiveOrderRecord } from './task/transitions';
import { UserBusiness } from './UserBusiness';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew has travelled far enough to be on its way to the next order. */
    autoEnroute: [];
    /** The crew is close to the active order. Comes again with each position there. */
    autoOnsite: [];
  }
}

/** When the device may put an order en route or on site by itself. */
export const AutoEnrouteOnsite = new (class AutoEnrouteOnsite {
  /** Metres that the crew has to travel to be en route, and within which it is on site. */
  readonly _distanceInterval = 200;
  #isInProgress = false;

  userCanGoEnroute(): boolean {
    return isAtWork() && UserBusiness.getCurrentUserState() === USER_STATE.AVAILABLE;
  }

  /** Gives the order that the crew can be at. */
  userCanGoOnsite(): Order | null {
    return isAtWork() && UserBusiness.getCurrentUserState() !== USER_STATE.ONSITE ? getActiveOrderRecord() : null;
  }

  /** The first order from that row on that the crew hasn't put aside, but for emergencies that aren't acknowledged. */
  getNextOrder(taskList: { readonly store: StoreBase<TaskDetailData> | undefined }, index: number): Order | undefined {
    return taskList.store?.records.slice(index).find(({ data }) => {
      if (data.WasSuspended) return false;
      const isSkipped = data.IsEmergency && isState(data.MyOrderState, ORDER_STATE.UNACKNOWLEDGED);
      if (isSkipped) {
        const { OrderNumber } = data;
        Logger.info(`[AutoEnrouteOnsite][getNextOrder] skipping unacknowledged emergency order ${OrderNumber}`);
      }
      return !isSkipped;
    });
  }

  autoEnrouteEnabled(): boolean {
    return !!findStore('UserSettingsStore')?.first?.data.AutoEnroute;
  }

  autoOnsiteEnabled(): boolean {
    return !!findStore('UserSettingsStore')?.first?.data.AutoOnsite;
  }

  /** Meanwhile no other step is to be begun. */
  setInProgress(isInProgress: boolean): void {
    this.#isInProgress = isInProgress;
  }

  isInProgress(): boolean {
    return this.#isInProgress;
  }
})();

export function isSignedIn(): boolean {
  return app.getController('AuthController')?.mobileGetState() === 'M_IN';
}

/** Signed in, and not in an emergency of its own. */
function isAtWork(): boolean {
  return isSignedIn() && !getSession()?.data.IsInEmergency;
}
