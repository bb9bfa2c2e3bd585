/*
 * Opens a panel on creditsTap and fills it once the credits have arrived. Its submit button leaves
 * the panel's own content behind and opens a page on the host server through the platform.
 */
import { app } from 'Mobile/app';
import { PanelController } from 'Mobile/controller/PanelController';
import { CreditsPanel } from 'Mobile/view/CreditsPanel';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import { Credits } from 'Morlan/mobile/logic/Credits';
import { otherApps } from 'platform/Apps';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member wants to know about the client. */
    creditsTap: [];
  }
}

const CREDITS_PAGE = '/ZVWeb/Credits.html';

/** Shows whose work the client contains, and leads to the credits of the server. */
export class CreditsController extends PanelController {
  protected readonly panel = this.reference('#creditsPanel');
  protected readonly submitButton = this.reference('#creditsPanel #btnAdditionalCredits');
  protected readonly cancelButton = this.reference('#creditsPanel #btnDismissCredits');

  override init(): void {
    super.init();
    app.on('creditsTap', () => this.showPanel());
  }

  override async showPanel(): Promise<void> {
    super.showPanel();
    // The panel is looked up before the wait begins, so it must exist as soon as the inherited
    // showPanel returns. It may be open for a while before its content is there.
    this.panel()!.fill(await Credits.getCredits());
  }

  protected createPanel(): CreditsPanel {
    return new CreditsPanel();
  }

  protected submit(): void {
    otherApps.openLink(`${getHostServer()}${CREDITS_PAGE}`);
  }
}
