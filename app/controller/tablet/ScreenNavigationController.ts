import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { text } from 'Morlan/mobile/common/Localization';
import { getActivitiesStore } from 'Morlan/mobile/logic/task/activities';
import { getOrderRecord } from 'Morlan/mobile/logic/task/orders';
import { Controller } from 'framework/application/Controller';
import type { Component } from 'framework/ui/Component';
import { showAlert } from 'framework/ui/MessageBox';
import { findAll } from 'framework/ui/registry';

declare module 'framework/application/Application' {
  interface Controllers {
    ScreenNavigationController: ScreenNavigationController;
  }
  interface ApplicationEvents {
    /** A screen is to come over the present one. It may belong to an order, and to one of its activities. */
    openScreen: [screen: Component, orderNumber?: string | null, activityNumber?: string | null];
    /** The screen on top is to go. */
    closeActiveScreen: [];
    /** The screens of this order or activity are to go, or all of them where none is named. */
    cleanUpActiveScreenHistory: [orderNumber?: string | null, activityNumber?: string | null];
    /** These screens have gone, the topmost first. */
    activeScreenClosed: [screens: readonly Component[]];
  }
}

interface OpenScreen {
  item: Component;
  taskNum: string | null;
  activityNum: string | null;
  /** What it belongs to has gone. It closes once it would be seen again. */
  removed: boolean;
}

/** What the bars have with each screen. */
const BARS: { [screenId: string]: readonly string[] } = {
  timesheetcontainer: ['btntimesheetretrieve'],
  workhistorycontainer: ['btnbackcloseform', 'btnworkhistoryrefresh'],
};
const USUAL_BARS: readonly string[] = ['btnbackcloseform'];
const BARS_OF_ORDERS: readonly string[] = ['btnshowjoblist', 'mainbottomtoolbar', 'btnnextoperation'];

/** Keeps the tablet's screens on a stack, with the orders at the bottom, and leads back through them. */
export class ScreenNavigationController extends Controller {
  protected readonly taskPane = this.reference('#tasksPane');
  protected readonly contentContainer = this.reference('#contentcontainer');
  protected readonly taskContentContainer = this.reference('#taskcontentcontainer');
  protected readonly title = this.reference('#maintoolbartitle');
  protected readonly orderLine = this.reference('#maintoolbarorder');
  protected readonly backButton = this.reference('#btnbackcloseform');
  protected readonly jobListButton = this.reference('#btnshowjoblist');
  protected readonly leftTitle = this.reference('#leftToolBarTitle');
  protected readonly bottomToolbar = this.reference('#mainbottomtoolbar');
  protected readonly workHistoryRefreshButton = this.reference('#btnworkhistoryrefresh');
  protected readonly timesheetRetrieveButton = this.reference('#btntimesheetretrieve');
  protected readonly nextOperationButton = this.reference('#btnnextoperation');

  /** The bottom comes first. */
  readonly #activeScreenHistory: OpenScreen[] = [];
  /** By the ids of the screens. */
  readonly #titles = new Map<string, string>();
  /** The number of the order that a screen is about, by the screen's id. */
  readonly #orders = new Map<string, string | null | undefined>();
  /** What the bars have with the orders. */
  #barsOfOrders = BARS_OF_ORDERS;
  /** The selected order went while another screen was open. */
  #isResetDue = false;

  override init(): void {
    this.control(this.taskPane, 'activate', () => {
      if (!this.getNextActiveScreen()) this.pushActiveScreen(this.taskContentContainer()!);
    });
    this.control(this.contentContainer, 'activeitemchange', () => this.onActiveScreenChange());
    this.control(this.backButton, 'tap', () => this.popActiveScreen());
    app.on('openScreen', (...opened) => this.pushActiveScreen(...opened));
    app.on('closeActiveScreen', () => this.popActiveScreen());
    app.on('cleanUpActiveScreenHistory', (...gone) => this.cleanUpActiveScreenHistory(...gone));
    app.on('orderSuspended', (order) => this.onOrderSuspended(order));
    app.on('orderRemoved', (orderNumber, wasActive, wasSelected, disableAlert) => {
      if (wasSelected) this.onSelectedOrderRemoved(orderNumber);
      if (wasActive && !disableAlert) showAlert(text('WarningHeader'), text('OrderRemoved'));
    });
  }

  getNextActiveScreen(): OpenScreen | undefined {
    return this.#activeScreenHistory.at(-1);
  }

  /** Says what the bars have with the orders, as these are laid out now. */
  setBarsOfOrders(bars = BARS_OF_ORDERS): void {
    this.#barsOfOrders = bars;
    this.#showBars();
  }

  /** Gives a screen its title, also while another one is open. */
  setTitle(screen: Component, title: string): void {
    this.#titles.set(screen.id!, title);
    this.#showTitle();
  }

  /** Says which order a screen is about, if any. The bar names it below the title. */
  setOrder(screen: Component, orderNumber?: string | null): void {
    this.#orders.set(screen.id!, orderNumber);
    this.#showOrder();
  }

  /** Closes a screen. If another one lies over it, it is left out on the way back. */
  closeScreen(screen: Component | undefined): void {
    this.#close(({ item }) => item === screen);
  }

  protected pushActiveScreen(item: Component, taskNum: string | null = null, activityNum: string | null = null): void {
    if (this.getNextActiveScreen()?.item === item) return;
    // A screen that opens once more shows something else from now on. The way back leaves its earlier place out.
    this.#close((screen) => screen.item === item);
    this.#activeScreenHistory.push({ item, taskNum, activityNum, removed: false });
    this.#orders.set(item.id!, taskNum);
    this.contentContainer()!.activeItem = item;
  }

  /** Closes the screen on top, and those below it whose order or activity has gone. The bottom one stays. */
  protected popActiveScreen(): void {
    const history = this.#activeScreenHistory;
    if (history.length < 2) return;
    const closed: Component[] = [];
    do closed.push(history.pop()!.item);
    while (history.length > 1 && history.at(-1)!.removed);
    this.contentContainer()!.activeItem = history.at(-1)!.item;
    if (history.length === 1 && this.#isResetDue) {
      this.#isResetDue = false;
      app.getController('ActionController')!.resetTask();
    }
    app.fire('activeScreenClosed', closed);
  }

  protected cleanUpActiveScreenHistory(orderNumber?: string | null, activityNumber?: string | null): void {
    this.#close(
      ({ taskNum, activityNum }) =>
        (!orderNumber || taskNum === orderNumber) && (!activityNumber || activityNum === activityNumber),
    );
  }

  /** Each screen has its title and its buttons. */
  protected onActiveScreenChange(): void {
    this.#showTitle();
    this.#showOrder();
    const shown = this.#showBars();
    this.nextOperationButton()!.hidden =
      !shown.includes('btnnextoperation') || !getStore('TaskDetailStore').getSelectedRow();
    app.getController('ActionController')!.followSelection();
    app.getController('ActionController')!.checkOrderIsCompletable();
    app.fire('updateToolbarLeftUI');
  }

  #close(isConcerned: (screen: OpenScreen) => boolean): void {
    for (const screen of this.#activeScreenHistory.slice(1)) if (isConcerned(screen)) screen.removed = true;
    if (this.getNextActiveScreen()?.removed) this.popActiveScreen();
  }

  /** A screen that has none yet leaves that of the last one. */
  #showTitle(): void {
    const title = this.#titles.get(this.contentContainer()!.activeItem!.id!);
    if (title !== undefined) this.title()!.text = title;
  }

  /** Where the screen is about an activity, that stands there in place of its order. */
  #showOrder(): void {
    const orderNumber = this.#orders.get(this.contentContainer()!.activeItem!.id!) ?? undefined;
    const activityNumber = this.getNextActiveScreen()?.activityNum;
    const activity = activityNumber && getActivitiesStore(orderNumber)?.getById(activityNumber);
    this.orderLine()!.record = activity || (orderNumber && getOrderRecord(orderNumber)) || undefined;
  }

  #showBars(): readonly string[] {
    const screen = this.contentContainer()!.activeItem!;
    const isOfOrders = screen === this.taskContentContainer();
    const shown = isOfOrders ? this.#barsOfOrders : (BARS[screen.id!] ?? USUAL_BARS);
    const parts = [
      this.jobListButton,
      this.leftTitle,
      this.backButton,
      this.bottomToolbar,
      this.workHistoryRefreshButton,
      this.timesheetRetrieveButton,
    ];
    for (const part of parts) {
      part()!.hidden = !shown.includes(part()!.id!);
    }
    return shown;
  }

  /** Another order may have opened by itself while the crew was asked about warnings: that one stays. */
  protected onOrderSuspended({ data }: Order): void {
    if (getStore('TaskDetailStore').getSelectedOrderNumber() !== data.OrderNumber) return;
    app.getController('ActionController')!.resetTask();
  }

  /** What was being done with the order is over. */
  protected onSelectedOrderRemoved(orderNumber: string): void {
    for (const panel of findAll('floatingPanelBase')) panel.giveWay();
    this.cleanUpActiveScreenHistory(orderNumber);
    if (this.#activeScreenHistory.length === 1) app.getController('ActionController')!.resetTask();
    else this.#isResetDue = true;
  }
}
