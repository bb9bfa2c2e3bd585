/*
 * Fills one shared menu with either of two lists of rows and runs what belongs to the row that is
 * tapped. The rows are made afresh at each opening, so their texts, badges and presence follow the
 * state of that moment. Events from elsewhere add subjects to a set or take them out; the set
 * decides on the dots in the main menu and on when the badge of its button goes. Most rows just
 * fire an application event, while the host's screen also brings its controller with it.
 */
import { app } from 'Mobile/app';
import { connectionText, offerToSendLog } from 'Mobile/controller/diagnostics';
import type { NavMenuData } from 'Mobile/model/NavMenuModel';
import { TIMESHEET_OPTION_TYPES } from 'Mobile/model/UserSettingsModel';
import { NavMenu } from 'Mobile/view/tablet/NavMenu';
import { text } from 'Morlan/mobile/common/Localization';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { Features } from 'Morlan/mobile/logic/Features';
import { HostResponseIOManager } from 'Morlan/mobile/logic/HostResponseIOManager';
import { isSupervisorLogon } from 'Morlan/mobile/logic/login/session';
import { Supervisor } from 'Morlan/mobile/logic/Supervisor';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import { Controller } from 'framework/application/Controller';
import type { Button } from 'framework/ui/Button';
import { otherApps } from 'platform/Apps';
import { device } from 'platform/Device';

/**
 * TypeScript merges these into the framework's own list of events. The empty tuples say that
 * neither event carries an argument.
 */
declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member has to see to the timesheet. */
    showTimesheetNotification: [];
    /** Nothing is left to be seen to in the timesheet. */
    clearTimesheetNotification: [];
  }
}

/** What the main menu leads to and can have news, by the key of its text. */
type Subject = 'JobList' | 'Host' | 'Timesheet';

/**
 * The menu gets all of this but onTap, which stays here and is found again by the row's index.
 */
interface Row extends Partial<NavMenuData> {
  /** A row that can't be chosen has none. */
  onTap?: () => unknown;
}

const HELP_PAGE = '/ZVWeb/Help/ZVHE.htm';

/** Opens the tablet's two menus and what they lead to, and marks where there is news. */
export class NavMenuController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly mainMenuBtn = this.reference('#tasksPane #btnmainmenu');
  protected readonly sessionMenuBtn = this.reference('#tasksPane #btnusermenu');
  protected readonly hostContainer = this.reference('#hostcontainer');

  /** What has changed since the crew member last looked there. */
  readonly #news = new Set<Subject>();
  /**
   * Made at the first opening and then used for both menus.
   */
  #menu: NavMenu | undefined;
  /**
   * The rows of the latest opening, in the order in which the menu shows them. A tap is looked up
   * here by index, so the two must not differ.
   */
  #rows: readonly Row[] = [];

  override init(): void {
    this.control(this.mainMenuBtn, 'tap', (button) => this.onMainMenuButtonTap(button));
    this.control(this.sessionMenuBtn, 'tap', (button) => this.#open(button, 'UserMenu', this.#userMenu()));
    app.on('jobListUpdated', () => this.#announce('JobList'));
    app.on('clearJobListNotification', () => this.#forget('JobList'));
    app.on('hostResponseReceived', () => this.#announce('Host'));
    app.on('showTimesheetNotification', () => this.#announce('Timesheet'));
    app.on('clearTimesheetNotification', () => this.#forget('Timesheet'));
  }

  protected onMainMenuButtonTap(button: Button): void {
    button.removeCls('m-main-menu-badge');
    // From here on the count of unread answers tells of them.
    this.#news.delete('Host');
    // Opening takes the badge off the button, but JobList and Timesheet stay in the set. Their
    // rows keep the dot until the matching clear event comes.
    this.#open(button, 'MainMenu', this.#mainMenu());
  }

  /** What is in the screen of the host loads with the first time. */
  async #openHost(): Promise<void> {
    const screen = this.hostContainer()!;
    if (screen.isVisible) return;
    app.fire('openScreen', screen);
    if (!app.getController('HostController')) {
      const { HostController } = await import('./HostController');
      app.startLate(HostController);
    }
    // Looked up again, because the controller may have been started just now. It is asked to open
    // on later visits as well, when nothing has to be loaded.
    app.getController('HostController')!.openHost();
  }

  #announce(subject: Subject): void {
    this.#news.add(subject);
    this.mainMenuBtn()?.addCls('m-main-menu-badge');
  }

  #forget(subject: Subject): void {
    this.#news.delete(subject);
    // The badge stands for all subjects together. If JobList and Timesheet are both in the set,
    // clearing Timesheet leaves it on for JobList.
    if (!this.#news.size) this.mainMenuBtn()?.removeCls('m-main-menu-badge');
  }

  #open(button: Button, title: string, rows: readonly Row[]): void {
    this.#rows = rows;
    this.#menu ??= this.#makeMenu();
    this.#menu.fill(
      text(title),
      rows.map(({ onTap, ...row }) => ({ ...row, group: !onTap })),
    );
    this.#menu.showBeside(button, 'top left', 'top right');
  }

  #makeMenu(): NavMenu {
    const menu = this.mainPane()!.add(new NavMenu());
    // Attached once, for both menus: the rows are read at the time of the tap, not when the
    // listener is made. Headings have no action, and a tap on them leaves the menu open.
    menu.down('list')!.on('itemtap', (_, index) => {
      const onTap = this.#rows[index]?.onTap;
      if (!onTap) return;
      menu.hide();
      onTap();
    });
    return menu;
  }

  #mainMenu(): Row[] {
    const hasTimesheet = Timesheet.getTimesheetOption() !== TIMESHEET_OPTION_TYPES.NO_TIMESHEET;
    // With 0 unread, the spread further down adds nothing and the row has no badge. With 3 it gets
    // the class and the text '3'.
    const unread = HostResponseIOManager.unreadHostResponseCount();
    const dot = (subject: Subject) => ({ badgeCls: this.#news.has(subject) ? 'm-notification-badge' : '' });
    return [
      { text: text('ViewMenu'), iconCls: 'tov-view-icon' },
      { text: text('JobList'), ...dot('JobList'), onTap: () => app.fire('showHomeScreen') },
      ...(isSupervisorLogon() && device.system !== 'Windows'
        ? [{ text: text('Supervisor'), onTap: () => Supervisor.startSupervisor() }]
        : []),
      ...(Features.enabled.SelfDispatch
        ? [{ text: text('SelfDispatch'), onTap: () => app.fire('showSelfDispatch') }]
        : []),
      { text: text('ToolsMenu'), iconCls: 'tov-tools-icon' },
      {
        text: text(CrewAvailability.isCrewUnavailable() ? 'Available' : 'Unavailable'),
        onTap: () => app.fire('setCrewAvailability'),
      },
      {
        text: text('Host'),
        onTap: () => this.#openHost(),
        ...(unread && { badgeCls: 'm-item-extra-info', badgeText: String(unread) }),
      },
      ...(hasTimesheet
        ? [{ text: text('Timesheet'), ...dot('Timesheet'), onTap: () => app.fire('openTimesheet') }]
        : []),
      { text: text('Emergency'), onTap: () => app.fire('emergencyTap') },
    ];
  }

  /**
   * The line about the connection has no action either, so it counts as a group like the headings
   * around it.
   */
  #userMenu(): Row[] {
    return [
      { text: text('HelpMenu'), iconCls: 'tov-help-icon' },
      { text: text('Help'), onTap: () => otherApps.openLink(`${getHostServer()}${HELP_PAGE}`) },
      { text: text('About'), onTap: () => app.fire('creditsTap') },
      { text: text('DiagnosticsMenu'), iconCls: 'tov-diagnostics-icon' },
      { text: connectionText() },
      { text: text('SendLog'), onTap: offerToSendLog },
      { text: text('ProfileMenu'), iconCls: 'tov-profile-icon' },
      { text: text('UserPreference'), onTap: () => app.fire('showUserPreference') },
      { text: text('SignOut'), onTap: () => app.fire('performLogout') },
    ];
  }
}
