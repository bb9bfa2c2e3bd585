import { app } from 'Mobile/app';
import { connectionText, offerToSendLog } from 'Mobile/controller/diagnostics';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { MainMenu } from 'Mobile/view/phone/MainMenu';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { text } from 'Morlan/mobile/common/Localization';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { getSession } from 'Morlan/mobile/logic/login/session';
import { Controller } from 'framework/application/Controller';
import { askYesNo } from 'framework/ui/MessageBox';
import { otherApps } from 'platform/Apps';

const HELP_PAGE = '/ZVWeb/Help/Phone/ZVHE_Phone.htm';

/** Opens the phone's menu and what it leads to, and marks where there is news. */
export class MainMenuController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly mainMenu = this.reference('#taskPane #mainMenu');
  protected readonly menuPanel = this.reference('#menu');
  protected readonly menuCloseButton = this.reference('#menu #closebtn');
  protected readonly signOutButton = this.reference('#menu #signOut');
  protected readonly messagesOutstanding = this.reference('#menu #messagesOutstanding');
  protected readonly emergencyJobs = this.reference('#menu #emergencyJobs');
  protected readonly regularJobs = this.reference('#menu #regularJobs');
  protected readonly available = this.reference('#menu #available');
  protected readonly host = this.reference('#menu #host');
  protected readonly emergency = this.reference('#menu #emergency');
  protected readonly help = this.reference('#menu #help');
  protected readonly about = this.reference('#menu #about');
  protected readonly sendLog = this.reference('#menu #sendLog');
  protected readonly emergencyTaskList = this.reference('#emergencyTaskList');
  protected readonly regularTaskList = this.reference('#regularTaskList');

  /** Where something has come since the crew member last looked there from here. */
  readonly #news = { emergencyJobs: false, regularJobs: false, host: false };

  override init(): void {
    this.control(this.mainMenu, 'tap', () => this.onMainMenuTap());
    this.control(this.menuCloseButton, 'tap', () => this.menuPanel()!.hide());
    this.control(this.signOutButton, 'tap', () => this.onSignOutTap());
    this.control(this.emergencyJobs, 'tap', () => {
      this.#lookAt('emergencyJobs');
      app.fire('showEmergencyTaskList');
    });
    this.control(this.regularJobs, 'tap', () => {
      this.#lookAt('regularJobs');
      app.fire('showRegularTaskList');
    });
    this.control(this.host, 'tap', () => {
      this.#lookAt('host');
      return this.openHost();
    });
    // The menu stays, and shows what comes of it.
    this.control(this.available, 'tap', () => app.fire('setCrewAvailability'));
    this.control(this.emergency, 'tap', () => {
      this.menuPanel()!.hide();
      app.fire('emergencyTap');
    });
    this.control(this.help, 'tap', () => {
      this.menuPanel()!.hide();
      otherApps.openLink(`${getHostServer()}${HELP_PAGE}`);
    });
    this.control(this.about, 'tap', () => {
      this.menuPanel()!.hide();
      app.fire('creditsTap');
    });
    this.control(this.sendLog, 'tap', () => {
      this.menuPanel()!.hide();
      return offerToSendLog();
    });
    app.on('UserStateChanged', () => this.updateAvailableIndicator());
    app.on('taskRefreshComplete', (...refresh) => this.onTaskRefreshComplete(...refresh));
    app.on('hostResponseReceived', () => {
      this.#news.host = true;
      this.#markMenuButton();
    });
  }

  protected onMainMenuTap(): void {
    const menu = this.menuPanel() ?? this.mainPane()!.add(new MainMenu(describeSession()));
    const isWaiting = Queue.allCount() > 0;
    this.signOutButton()!.disabled = isWaiting;
    this.messagesOutstanding()!.hidden = !isWaiting;
    this.emergencyJobs()!.badgeText = this.emergencyTaskList()!.store!.count;
    this.regularJobs()!.badgeText = this.regularTaskList()!.store!.count;
    for (const row of ['emergencyJobs', 'regularJobs', 'host'] as const) {
      this[row]()!.toggleCls('m-main-menu-badge', this.#news[row]);
    }
    this.updateAvailableIndicator();
    menu.show();
  }

  protected updateAvailableIndicator(): void {
    const row = this.available();
    if (!row) return;
    row.pressed = !CrewAvailability.isCrewUnavailable();
    row.iconCls = `m-boolean-${row.pressed}`;
  }

  protected async onSignOutTap(): Promise<void> {
    const answer = await askYesNo(text('ConfirmSignOut'), text('SignOutQuestion'));
    this.menuPanel()!.hide();
    if (answer === 'yes') app.fire('performLogout');
  }

  /** The first download after a sign-in is no news. */
  protected onTaskRefreshComplete(isFullRefresh: boolean, modifiedOrders: readonly Order[]): void {
    if (isFullRefresh) return;
    for (const { data } of modifiedOrders) this.#news[data.IsEmergency ? 'emergencyJobs' : 'regularJobs'] = true;
    this.#markMenuButton();
  }

  /** Its screens load when they are first opened. */
  protected async openHost(): Promise<void> {
    const { HostController } = await import('./HostController');
    app.startLate(HostController);
    app.getController('HostController')!.openHost();
  }

  #lookAt(row: 'emergencyJobs' | 'regularJobs' | 'host'): void {
    this.#news[row] = false;
    this.#markMenuButton();
    this.menuPanel()!.hide();
  }

  #markMenuButton(): void {
    this.mainMenu()?.toggleCls('m-main-menu-badge', Object.values(this.#news).some(Boolean));
  }
}

const describeSession = () => ({
  userId: getSession()?.data.LoginID ?? '',
  connection: connectionText().replace(/<\/?br\s*\/?>/g, ' '),
});
