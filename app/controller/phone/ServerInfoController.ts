/*
 * Adds the phone's own parts to the inherited screen: taps on the two buttons in the bar go to
 * inherited handlers, and the hook for a changed state decides which parts show. Reading and
 * editing exclude each other here, so each part is hidden by one flag or its opposite.
 */
import { ServerInfoController as Shared } from 'Mobile/controller/ServerInfoController';
import { text } from 'Morlan/mobile/common/Localization';

/** On a phone the card slides, and what changes it stands at the bottom. */
export class ServerInfoController extends Shared {
  protected override readonly transition = { type: 'slide', direction: 'left' } as const;

  protected readonly secureProtocolText = this.reference('#serversecureprotocoltext');
  protected readonly editBar = this.reference('#serverinfobtncontainer');
  protected readonly doneButton = this.reference('#serverinfodonebtn');
  protected readonly cancelButton = this.reference('#serverinfocancelbtn');

  override init(): void {
    super.init();
    this.control(this.doneButton, 'tap', () => this.onServerInfoRightBtnTap());
    this.control(this.cancelButton, 'tap', () => this.onServerInfoLeftBtnTap());
  }

  protected override onLoadView(): void {
    super.onLoadView();
    // Brings the newly loaded parts in line with the current state before anything is tapped.
    this.onSetupButtonsFieldsForState();
  }

  protected override onSetupButtonsFieldsForState(): void {
    super.onSetupButtonsFieldsForState();
    const isEdited = this.state === this.STATE.EDIT;
    // Outside editing a word stands in for the toggle: one that is on reads as the text for
    // 'ToggleOn'.
    this.secureProtocolText()!.value = text(this.secureProtocol()!.value ? 'ToggleOn' : 'ToggleOff');
    this.secureProtocolText()!.hidden = isEdited;
    this.secureProtocol()!.hidden = !isEdited;
    this.leftButton()!.text = '';
    this.leftButton()!.hidden = isEdited;
    this.rightButton()!.hidden = isEdited;
    this.editBar()!.hidden = !isEdited;
  }
}
