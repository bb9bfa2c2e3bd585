import { app } from 'Mobile/app';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { USER_STATE } from 'Mobile/model/UserSessionModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { logAnswer } from 'Morlan/mobile/comm/logAnswer';
import { addNamespace } from 'Morlan/mobile/common/config/access';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { displayServerMessage } from 'Morlan/mobile/common/utilities/serverMessages';
import { addGeoAndSubmitTimeToJson } from 'Morlan/mobile/common/utilities/submission';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Values } from 'framework/data/fields';
import type { Container } from 'framework/ui/Container';
import { FormSession } from './FormSession';
import { emptyForm } from './forms/emptyForm';
import { currentUser } from './login/session';
import { TaskPersist } from './TaskPersist';
import { clearActiveOrder, getActiveOrderRecord } from './task/transitions';
import { UserBusiness } from './UserBusiness';
import { UserRecord } from './UserRecord';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew has become unavailable, and left this order: the one that was selected, or else the active one. */
    handleUnavailable: [order: Order | null];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    availableResponse: AttemptOutcome;
    crewAvailabilityFailure: Refusal;
  }
}

const SECTION = 'Unavailable.ExtendedData.UnavailableRecord';

/** Takes the crew off work, for a reason that the server gets to know, and back. */
export const CrewAvailability = new (class CrewAvailability {
  /** Of the form by which the crew says why. It is empty each time that it opens. */
  readonly session = new FormSession();
  #reason: DataRecord | undefined;

  start(): void {
    Comm.on('availableResponse', (_, response) =>
      logAnswer(response, 'Successfully changed availability state', 'Error submitting unavailable form'),
    );
    Comm.on('crewAvailabilityFailure', (response) => {
      Logger.error(`Failed changing available state: ${response.responseText}`);
      displayServerMessage(response);
    });
  }

  isCrewUnavailable(): boolean {
    return UserBusiness.getCurrentUserState() === USER_STATE.UNAVAILABLE;
  }

  /** What the crew said when it became unavailable last, in this run of the client. */
  get reason(): DataRecord | undefined {
    return this.#reason;
  }

  build(container: Container): Promise<void> {
    return this.session.open(container, {
      ...emptyForm('Unavailable'),
      mandatoryFields: ['UnavailableReasonCode', 'UnavailableReasonNotes'],
      relatedRecords: () => ({ UserRecord: UserRecord.getUserRecord() }),
    });
  }

  /** The message and all that follows from it on the device are stored together. */
  async send(): Promise<void> {
    await this.session.submit(
      () => {},
      (record) => {
        queue('Unavailable', messageOf(record));
        this.#leaveWork(record);
        return true;
      },
    );
  }

  setAvailable(): void {
    queue('Available');
    UserBusiness.changeUserState(USER_STATE.AVAILABLE);
  }

  /** Whoever hears of the new state still finds the reason and the active order. */
  #leaveWork(reason: DataRecord): void {
    const active = getActiveOrderRecord();
    const left = getStore('TaskDetailStore').getSelectedRecord() ?? active;
    this.#reason = reason;
    UserBusiness.changeUserState(USER_STATE.UNAVAILABLE);
    if (active) {
      clearActiveOrder();
      active.set({ MyOrderState: ORDER_STATE.DISPATCHED });
      TaskPersist.flush();
    }
    app.fire('handleUnavailable', left);
  }
})();

function messageOf(record: DataRecord): Values {
  const message = ModelUtilities.modelToJsonObject(record, ['FormId']);
  addNamespace(ModelUtilities.jsonGet(message, SECTION), 'UnavailableRecord');
  return message;
}

/** The message must not overtake what the crew did to orders before: the server would have it at work again. */
function queue(state: 'Available' | 'Unavailable', message?: Values): void {
  const user = currentUser();
  Logger.info(`Set ${state} for crew [${user}]`);
  const body = toMessageText(addGeoAndSubmitTimeToJson(state, message));
  Comm.queuePutRequest(resource`users/${user}/state`, body, {
    callbackEvent: 'availableResponse',
    failureEvent: 'crewAvailabilityFailure',
  });
}
