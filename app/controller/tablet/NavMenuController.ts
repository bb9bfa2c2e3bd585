import { app } from 'Mobile/app';
import type { NavMenuData } from 'Mobile/model/NavMenuModel';
import { TIMESHEET_OPTION_TYPES } from 'Mobile/model/UserSettingsModel';
import { getStore } from 'Mobile/store/getStore';
import { NavMenu } from 'Mobile/view/tablet/NavMenu';
import { Email } from 'Morlan/mobile/common/Email';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { localValues } from 'Morlan/mobile/common/localValues';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import { Controller, type Reference } from 'framework/application/Controller';
import type { Button } from 'framework/ui/Button';
import { askYesNo } from 'framework/ui/MessageBox';
import { otherApps } from 'platform/Apps';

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
  protected readonly timesheetContainer = this.reference('#timesheetcontainer');
  protected readonly title = this.reference('#maintoolbartitle');

  /** Orders have changed since the crew member last saw the list. */
  #hasJobListNews = false;
  #menu: NavMenu | undefined;
  #rows: readonly Row[] = [];

  override init(): void {
    this.control(this.mainMenuBtn, 'tap', (button) => this.onMainMenuButtonTap(button));
    this.control(this.sessionMenuBtn, 'tap', (button) => this.#open(button, 'UserMenu', this.#userMenu()));
    app.on('jobListUpdated', () => this.#noteJobListNews(true));
    app.on('clearJobListNotification', () => this.#noteJobListNews(false));
  }

  protected onMainMenuButtonTap(button: Button): void {
    button.removeCls('m-main-menu-badge');
    this.#open(button, 'MainMenu', this.#mainMenu());
  }

  #noteJobListNews(hasNews: boolean): void {
    this.#hasJobListNews = hasNews;
    this.mainMenuBtn()?.toggleCls('m-main-menu-badge', hasNews);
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
    menu.down('list')!.on('itemtap', (_, index) => {
      const onTap = this.#rows[index]?.onTap;
      if (!onTap) return;
      menu.hide();
      onTap();
    });
    return menu;
  }

  #mainMenu(): Row[] {
    const { NO_TIMESHEET } = TIMESHEET_OPTION_TYPES;
    const hasTimesheet = (getStore('UserSettingsStore').first?.data.TimesheetOption ?? NO_TIMESHEET) !== NO_TIMESHEET;
    return [
      { text: text('ViewMenu'), iconCls: 'tov-view-icon' },
      {
        text: text('JobList'),
        badgeCls: this.#hasJobListNews ? 'm-notification-badge' : '',
        onTap: () => app.fire('showHomeScreen'),
      },
      { text: text('ToolsMenu'), iconCls: 'tov-tools-icon' },
      this.#screenRow('Host', this.hostContainer),
      ...(hasTimesheet ? [this.#screenRow('Timesheet', this.timesheetContainer)] : []),
    ];
  }

  #userMenu(): Row[] {
    const server = localValues.get('servername') || text('MenuItemConnectedToDefaultValue');
    return [
      { text: text('HelpMenu'), iconCls: 'tov-help-icon' },
      { text: text('Help'), onTap: () => otherApps.openLink(`${getHostServer()}${HELP_PAGE}`) },
      { text: text('DiagnosticsMenu'), iconCls: 'tov-diagnostics-icon' },
      { text: filledText('ConnectedTo', server) },
      { text: text('SendLog'), onTap: sendLog },
      { text: text('ProfileMenu'), iconCls: 'tov-profile-icon' },
      { text: text('UserPreference'), onTap: () => app.fire('showUserPreference') },
      { text: text('SignOut'), onTap: () => app.fire('performLogout') },
    ];
  }

  #screenRow(title: string, screen: Reference): Row {
    return {
      text: text(title),
      onTap: () => {
        app.fire('openScreen', screen()!);
        this.title()!.text = text(title);
      },
    };
  }
}

async function sendLog(): Promise<void> {
  if ((await askYesNo(text('ConfirmSendLog'), text('StartSendLog'))) === 'yes') await Email.sendLog();
}
