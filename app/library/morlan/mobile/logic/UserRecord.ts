import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isSuccess } from 'Morlan/mobile/comm/request';
import { addNamespace, getConfigValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { DataRecord } from 'framework/data/DataRecord';
import { Features } from './Features';
import { currentUser } from './login/session';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    sendUserDetailsResponse: AttemptOutcome;
  }
}

const { NO_CONTENT, BAD_REQUEST } = Globals.httpStatus;

/** What the deployment keeps of each crew member, for its rules to read and fill in. */
export const UserRecord = new (class UserRecord {
  start(): void {
    Comm.on('sendUserDetailsResponse', (_, { status, responseText }) => {
      if (status === NO_CONTENT) Logger.verbose('User details sent successfully');
      if (status === BAD_REQUEST) Logger.error(`Error sending user details: ${responseText}`);
    });
  }

  /** The record of the signed-in user. The first call makes it. */
  getUserRecord(): DataRecord {
    const store = getStore('UserRecordStore');
    return store.first ?? store.add({})[0]!;
  }

  /** The server has to learn of a change, which is stored together with this mark. */
  setUserRecordModified(): void {
    this.getUserRecord().set({ IsModified: true });
  }

  /** Sends the record if it has changed. The mark goes with the message that is queued, else once the server has it. */
  async sendUserDetails(queueRequest: boolean): Promise<void> {
    const record = this.getUserRecord();
    if (!record.data.IsModified) {
      Logger.verbose('User record not modified.  No need to send to server.');
      return;
    }
    if (!Features.enabled.SendUserDetails) {
      Logger.verbose('SendUserDetails feature not enabled.');
      return;
    }
    const ExtendedData = ModelUtilities.jsonGet(ModelUtilities.modelToJsonObject(record), 'User.UserData.UserData');
    if (!ExtendedData?.UserRecord || !getConfigValue('recordInfo')?.UserRecord) {
      Logger.error('The configuration does not say how to send the user record');
      return;
    }
    addNamespace(ExtendedData.UserRecord, 'UserRecord');
    const url = resource`users/${currentUser()}/userdetails`;
    const message = toMessageText({ SendUserDetails: { ExtendedData } });
    Logger.verbose(`Send user details.  QueueRequest = ${queueRequest}`);
    const isTaken = queueRequest
      ? Comm.queuePutRequest(url, message, { callbackEvent: 'sendUserDetailsResponse' }).commAccepted
      : isSuccess(await Comm.sendPutRequest(url, message));
    if (isTaken) record.set({ IsModified: false });
    if (!queueRequest) Logger.verbose(isTaken ? 'Send user detail successful.' : 'Send user detail failed.');
  }
})();
