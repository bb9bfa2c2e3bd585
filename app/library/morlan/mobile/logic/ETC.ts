/*
 * Queues the crew's estimate for an order as a state message and logs its success. The answer
 * comes as an event that only `start` listens for, so `start` must have run before it arrives.
 */
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { CommResult } from 'Morlan/mobile/comm/Queue';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { addGeoAndSubmitTimeToJson } from 'Morlan/mobile/common/utilities/submission';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { currentUser } from './login/session';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    updateETCResponse: AttemptOutcome;
  }
}

/** Tells the desk how long the crew still needs for an order: the estimated time to complete. */
export const ETC = new (class ETC {
  start(): void {
    Comm.on('updateETCResponse', (isSuccessful) => {
      // The event comes for failed attempts too, and those leave no log line here.
      if (!isSuccessful) return;
      Logger.info('Successfully update ETC.');
      Logger.info('Set ETC for Order');
    });
  }

  updateETC(OrderNumber: string, ActivityNumber: string | null, EstimatedToComplete: number): CommResult {
    const message = addGeoAndSubmitTimeToJson('UpdateEtc')!;
    // The fields join what the helper has already put in the `UpdateEtc` section. A null
    // `ActivityNumber` stays in the JSON as null.
    Object.assign(message.UpdateEtc, { UserID: currentUser(), OrderNumber, ActivityNumber, EstimatedToComplete });
    Logger.info(`Update ETC for order [${OrderNumber}].`);
    return Comm.queuePutRequest(resource`orders/${OrderNumber}/state`, toMessageText(message), {
      callbackEvent: 'updateETCResponse',
    });
  }
})();
