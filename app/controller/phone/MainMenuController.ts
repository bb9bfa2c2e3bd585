/*
 * Opens the phone's menu, sends each of its rows on its way and keeps track of news. Events from
 * the app add a row to the set of news, which marks the menu button at once and the row itself
 * when the button is next tapped; tapping the row takes it out again. The menu is made on the
 * first tap of the button and reused while it exists, so counts, marks and availability are filled
 * in before it shows.
 */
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

/**
 * Each name is also the item id of its row in the menu, since selectors are built from it.
 */
type Row = 'emergencyJobs' | 'regularJobs' | 'host' | 'emergency' | 'help' | 'about' | 'sendLog';

/** What each row of the menu opens. */
const WAYS: { [R in Row]: () => unknown } = {
  emergencyJobs: () => app.fire('showEmergencyTaskList'),
  regularJobs: () => app.fire('showRegularTaskList'),
  host: openHost,
  emergency: () => app.fire('emergencyTap'),
  help: () => otherApps.openLink(`${getHostServer()}${HELP_PAGE}`),
  about: () => app.fire('creditsTap'),
  sendLog: offerToSendLog,
};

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
  protected readonly emergencyTaskList = this.reference('#emergencyTaskList');
  protected readonly regularTaskList = this.reference('#regularTaskList');

  /** Where something has come since the crew member last looked there from here. */
  readonly #news = new Set<Row>();

  override init(): void {
    this.control(this.mainMenu, 'tap', () => this.onMainMenuTap());
    this.control(this.menuCloseButton, 'tap', () => this.menuPanel()!.hide());
    this.control(this.signOutButton, 'tap', () => this.onSignOutTap());
    // Object.entries types its keys as plain strings, so the cast gives the row names back.
    for (const [row, open] of Object.entries(WAYS) as [Row, () => unknown][]) {
      this.control(this.reference(`#menu #${row}`), 'tap', () => {
        // Taken out before the button is marked again, which thus loses its mark with the last row
        // that had news.
        this.#news.delete(row);
        this.#markMenuButton();
        this.menuPanel()!.hide();
        return open();
      });
    }
    // The menu stays, and shows what comes of it.
    this.control(this.available, 'tap', () => app.fire('setCrewAvailability'));
    app.on('UserStateChanged', () => this.updateAvailableIndicator());
    app.on('taskRefreshComplete', (...refresh) => this.onTaskRefreshComplete(...refresh));
    app.on('hostResponseReceived', () => {
      this.#news.add('host');
      this.#markMenuButton();
    });
  }

  protected onMainMenuTap(): void {
    const menu = this.menuPanel() ?? this.mainPane()!.add(new MainMenu(describeSession()));
    // Signing out is blocked while anything is queued, and the same flag shows the hint about it.
    const isWaiting = Queue.allCount() > 0;
    this.signOutButton()!.disabled = isWaiting;
    this.messagesOutstanding()!.hidden = !isWaiting;
    // The number is the size of the list, while the class set below marks news: five old jobs give
    // a 5 without the mark.
    this.emergencyJobs()!.badgeText = this.emergencyTaskList()!.store!.count;
    this.regularJobs()!.badgeText = this.regularTaskList()!.store!.count;
    for (const row of ['emergencyJobs', 'regularJobs', 'host'] as const) {
      menu.down(`#${row}`)!.toggleCls('m-main-menu-badge', this.#news.has(row));
    }
    this.updateAvailableIndicator();
    menu.show();
  }

  protected updateAvailableIndicator(): void {
    const row = this.available();
    // UserStateChanged can arrive before the menu has been made.
    if (!row) return;
    row.pressed = !CrewAvailability.isCrewUnavailable();
    row.iconCls = `m-boolean-${row.pressed}`;
  }

  protected async onSignOutTap(): Promise<void> {
    const answer = await askYesNo(text('ConfirmSignOut'), text('SignOutQuestion'));
    // The menu closes for either answer.
    this.menuPanel()!.hide();
    if (answer === 'yes') app.fire('performLogout');
  }

  /** The first download after a sign-in is no news. */
  protected onTaskRefreshComplete(isFullRefresh: boolean, modifiedOrders: readonly Order[]): void {
    if (isFullRefresh) return;
    // A set holds each row once, so three changed regular orders add one entry; an emergency among
    // them marks the other row too.
    for (const { data } of modifiedOrders) this.#news.add(data.IsEmergency ? 'emergencyJobs' : 'regularJobs');
    this.#markMenuButton();
  }

  #markMenuButton(): void {
    this.mainMenu()?.toggleCls('m-main-menu-badge', this.#news.size > 0);
  }
}

/** Its screens load when they are first opened. */
async function openHost(): Promise<void> {
  const { HostController } = await import('./HostController');
  // The controller has to be started before it can be asked for below.
  app.startLate(HostController);
  app.getController('HostController')!.openHost();
}

/**
 * A function, so that the session is read when the menu is made and not when this module loads.
 * Break tags in the connection text become spaces, and without a session the user id is left
 * empty.
 */
const describeSession = () => ({
  userId: getSession()?.data.LoginID ?? '',
  connection: connectionText().replace(/<\/?br\s*\/?>/g, ' '),
});
