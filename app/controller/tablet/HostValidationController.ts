import type { Update } from 'Mobile/model/TaskUpdateModel';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { HostValidation } from 'Morlan/mobile/logic/HostValidation';
import { formRequiresHV, validatedFieldsOf, validationStateOf } from 'Morlan/mobile/logic/host/validationState';
import { openForm } from 'Morlan/mobile/logic/update/openForm';
import { Controller } from 'framework/application/Controller';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { appeared } from 'framework/ui/taps';

declare module 'framework/application/Application' {
  interface Controllers {
    HostValidationController: HostValidationController;
  }
}

/** What the button says. */
const OFFERS = {
  validate: { text: 'HostValidateButton', iconCls: 'kep-icon-host-validate-pass' },
  cancel: { text: 'Cancel', iconCls: 'kep-icon-doNotEnter' },
  unlock: { text: 'ButtonUnlock', iconCls: 'kep-icon-host-validate-unlock' },
};

const QUESTIONS = { cancel: 'HostValidationCancel', unlock: 'HostValidationClear' };

/** Has the crew member ask the host about the form that is open, and lets nobody change what the host looks at. */
export class HostValidationController extends Controller {
  protected readonly button = this.reference('#wftaskupdatepane #btnhostvalidate');
  protected readonly refreshButton = this.reference('#wftaskupdatepane #btnrefresh');
  protected readonly sendButton = this.reference('#wftaskupdatepane #btnsubmit');

  override init(): void {
    HostValidation.start();
    this.control(this.button, 'tap', () => this.onTap());
  }

  /** Takes back what the host doesn't allow of all that is offered for the form. */
  followForm(): void {
    const { form, subject, isReady } = openForm;
    const button = this.button()!;
    const state = form?.record && validationStateOf(form.record);
    const { text: key, iconCls } = OFFERS[state?.offer ?? 'validate'];
    const hidden = !subject || !formRequiresHV(subject.formName);
    Object.assign(button, { hidden, text: text(key), iconCls, disabled: !isReady || !state?.offer });
    if (!state) return;
    if (!state.canRefresh) this.refreshButton()!.disabled = true;
    if (!state.canSend) this.sendButton()!.disabled = true;
    form.lock(!!state.isLocked, validatedFieldsOf(form.formName));
  }

  protected async onTap(): Promise<void> {
    openForm.form?.settle();
    const update: Update | undefined = openForm.form?.record;
    if (!update || !openForm.isReady) return;
    const { offer } = validationStateOf(update);
    // The second tap of two isn't meant for what the button offers by then.
    appeared(this.button()!.element);
    if (offer === 'validate') await this.#validate(update);
    else if (offer) await this.#takeBack(offer, update.data);
  }

  async #validate(update: Update): Promise<void> {
    if (Comm.getNetworkConnectivity()) {
      // Afterwards the form is locked, and takes no position any more.
      if (openForm.form!.isLocating && !(await openForm.awaitPosition())) return;
      HostValidation.sendHostValidationRequest(update);
      return;
    }
    Logger.info('No network connection');
    showAlert(text('InformationHeader'), text('ServerNotRespondingMsg'));
  }

  /** The host can answer while the crew member thinks about the question, which was about this request alone. */
  async #takeBack(
    offer: keyof typeof QUESTIONS,
    { HostValidationId, OrderNumber, FormName }: Update['data'],
  ): Promise<void> {
    if ((await askYesNo(text('WarningHeader'), text(QUESTIONS[offer]))) !== 'yes') return;
    Logger.info(`Host validation: ${offer} order [${OrderNumber}] update form [${FormName}]`);
    HostValidation[offer](HostValidationId!);
  }
}
