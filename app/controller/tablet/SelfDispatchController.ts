/*
 * Runs a search for open orders in the visible part of the map, shows details of a chosen one and
 * has it dispatched. An abort signal stands for one visit to the screen: each step takes it before
 * it waits and stops afterwards if it has been aborted. The toolbar event ends the present visit
 * and begins another if the screen is in front with the right map feature. List, markers and
 * details work on the list's selected order. While something is loading or being asked, a mask
 * lies over the screen, and it goes together with the question panel.
 */
import { app } from 'Mobile/app';
import { restButton } from 'Mobile/controller/restButton';
import { getStore } from 'Mobile/store/getStore';
import { DispatchPanel } from 'Mobile/view/tablet/DispatchPanel';
import { SelfDispatchPane } from 'Mobile/view/tablet/SelfDispatchPane';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { type OpenOrder, SelfDispatch } from 'Morlan/mobile/logic/SelfDispatch';
import { Controller } from 'framework/application/Controller';
import type { Release } from 'framework/events/Observable';
import type { Button } from 'framework/ui/Button';
import { Label } from 'framework/ui/Label';
import { hideMask, type MaskConfig, showMask } from 'framework/ui/masks';
import type { Point } from 'framework/ui/Panel';

declare module 'framework/ui/ids' {
  interface Ids {
    selfdispatchsearchtimer: Label;
    'btn-self-dispatch-search': Button;
    'btn-display-relative-position': Button;
    'tmap-cluster': Button;
    btndispatch: Button;
  }
}

const MINUTE = 60_000;

/** How long, in milliseconds, the crew member reads that the order is theirs. */
const SUCCESS_TIME = 1000;

/**
 * The key under which this controller puts up its mask and takes it away again. Both calls must
 * use the same one.
 */
const WORK = 'selfDispatch';

/**
 * Leads a crew member with time left to orders that nobody has, on the map and in a list beside it, and has one dispatched
 * to them. Each time that the screen comes to the front, it begins anew.
 */
export class SelfDispatchController extends Controller {
  protected readonly contentContainer = this.reference('#contentcontainer');
  protected readonly screen = this.reference('#taskcontentcontainer');
  protected readonly rightBar = this.reference('#maintoptoolbarright');
  protected readonly leftPane = this.reference('#leftpane');
  protected readonly place = this.reference('#selfDispatchListContainer');
  protected readonly list = this.reference('#selfDispatchList');
  protected readonly mapPane = this.reference('#mappane');
  protected readonly mapView = this.reference('#tmapview');
  protected readonly details = this.reference('#mappane #slideoutdetails');
  protected readonly detailsPane = this.reference('#righttaskdetailspane');
  protected readonly dispatchButton = this.reference('#btndispatch');
  protected readonly cancelButton = this.reference('#confirmcancelbtn');
  protected readonly confirmButton = this.reference('#confirmdispatchbtn');
  protected readonly searchButton = this.reference('#btn-self-dispatch-search');
  protected readonly positionButton = this.reference('#btn-display-relative-position');
  protected readonly fitAllButton = this.reference('#tmap-cluster');

  readonly #panel = new DispatchPanel();
  readonly #age = new Label({
    id: 'selfdispatchsearchtimer',
    cls: 'm-selfDispatchAge',
    padding: '0 16px',
    hidden: true,
  });
  /** Lasts until the screen is left or begins anew. What was asked for until then changes nothing afterwards. */
  #visit: AbortController | undefined;
  #ageTimer: ReturnType<typeof setInterval> | undefined;
  /** Lets the next search begin. Until then the button rests: the same part of the map has just been searched. */
  #endRest: Release = () => {};

  override init(): void {
    this.place()!.add(new SelfDispatchPane());
    this.screen()!.add(this.#panel);
    // It also goes by itself, when the screen turns and its row is out of sight.
    this.#panel.on('hide', () => hideMask(this.screen()!, WORK));
    this.rightBar()!.insert(0, this.#age);
    const store = getStore('MapSelfDispatchTaskViewStore');
    store.on('beforeload', () => this.#mask({ text: text('LoadingCurrentOrderSummary') }));
    store.on('load', (_store, _orders, isSuccessful) => {
      this.#unmask();
      if (isSuccessful) this.#rest();
    });
    this.control(this.list, 'itemtap', () => this.#locateSelected());
    this.control(this.list, 'selectionchange', () => this.#showButtons());
    // Both buttons in a row act on the list's selection, so the row has to be selected by the time
    // this runs.
    this.control(this.list, 'buttontap', (_, button, order) => {
      this.#locateSelected();
      if (button.matches('.md-sd-details-btn')) this.#showDetails(order);
      else this.#ask(this.list()!.rowOf(order)!, 'center left', 'center right');
    });
    this.control(this.mapView, 'maprender', () => this.#showButtons());
    this.control(this.mapView, 'markerselected', (_, order) => this.onMarkerSelected(order));
    this.control(this.searchButton, 'tap', () => this.onSearchTap());
    this.control(this.positionButton, 'tap', () => this.mapView()!.fitToBound('self-dispatch', this.#selected!));
    // Outside a visit the press is left alone, as the list and the buttons of this screen have no
    // part in it then.
    this.control(this.details, 'slideoutdetailbarpressed', () => {
      if (this.#visit) this.#closeDetails();
    });
    this.control(this.dispatchButton, 'tap', (button) => this.onDispatchTap(button));
    this.control(this.cancelButton, 'tap', () => this.#unmask());
    this.control(this.confirmButton, 'tap', () => this.#dispatch());
    app.on('updateToolbarLeftUI', () => this.#follow());
    // The screen may be in front already, in which case no event would begin the first visit.
    this.#follow();
  }

  protected onMarkerSelected(order: OpenOrder): void {
    const list = this.list()!;
    // A marker whose order isn't in the list can't be selected there and is passed over.
    if (!list.store!.records.includes(order)) return;
    list.selected = order;
    list.scrollToSelected(order);
    if (this.details()!.isExpanded) this.#showDetails(order);
  }

  protected async onSearchTap(): Promise<void> {
    // Taken before the wait: by the time the answer comes, the field may hold the signal of a
    // later visit.
    const { signal } = this.#visit!;
    this.#mask({ text: text('LoadingCurrentOrderSummary') });
    const isAnswered = await SelfDispatch.search(this.mapView()!.map!.getBounds(), signal);
    // No unmasking here. The end of the visit has done that, and a mask that is up now belongs to
    // a newer one.
    if (signal.aborted) return;
    this.#unmask();
    // Without an answer, the age and the search button stay as they were, so the crew member can
    // try again at once.
    if (!isAnswered) return;
    const list = this.list()!;
    // With 3 orders found, this text is set in advance and is seen once the last of them has left
    // the list. With 0 found, it says so right away.
    list.emptyText = text(list.store!.count ? 'PressSearchButton' : 'NoResultsInSearchArea');
    list.scrollToTop();
    this.#showAge();
    this.#rest();
  }

  /** Who has read the details knows which order it is, and is asked about an emergency alone. */
  protected onDispatchTap(button: Button): void {
    if (this.#selected!.data.IsEmergency) this.#ask(button.element, 'top right', 'bottom right');
    else this.#dispatch();
  }

  get #selected(): OpenOrder | undefined {
    return this.list()!.selected;
  }

  /**
   * Ends a running visit even if the same screen stays in front, which is how it begins anew. The
   * buttons come last, because they depend on whether there is a visit.
   */
  #follow(): void {
    if (this.#visit) this.#end(this.#visit);
    const isInFront = this.contentContainer()!.activeItem === this.screen();
    if (isInFront && this.mapPane()!.feature === 'selfDispatch') this.#begin();
    this.#showButtons();
  }

  #begin(): void {
    this.#visit = new AbortController();
    this.leftPane()!.show();
    this.list()!.emptyText = text('PressSearchButton');
  }

  #end(visit: AbortController): void {
    // Aborted first, so that whatever is still waiting finds its signal aborted when it goes on.
    visit.abort();
    this.#visit = undefined;
    this.#unmask();
    this.#endRest();
    clearInterval(this.#ageTimer);
    this.#age.hide();
    this.details()!.shrink();
    SelfDispatch.reset();
  }

  /** Only the screen waits: the menu stays free, for an emergency above all. */
  #mask(mask: MaskConfig): void {
    showMask(this.screen()!, { work: WORK, ...mask });
  }

  #unmask(): void {
    hideMask(this.screen()!, WORK);
    this.#panel.hide();
  }

  /** The map has buttons of its own here. */
  #showButtons(): void {
    const view = this.mapView();
    // Before the map is there, nothing can be added to it. The maprender listener calls this
    // again.
    if (!view?.map) return;
    const isOpen = !!this.#visit;
    // The buttons are added at the first visit that has a map and are merely hidden later. The
    // listener on the map is attached in the same block, so there is one of it.
    if (isOpen && !this.searchButton()) {
      view.addButton('btn-self-dispatch-search', 'kep-icon-sd_search', text('SearchOrders'));
      view.addButton('btn-display-relative-position', 'kep-icon-roundbtn_relativelocation', text('ShowWithPosition'));
      view.map.on('zoomend movestart', () => this.#endRest());
    }
    if (!this.searchButton()) return;
    view.showAllMarkers('self-dispatch');
    this.fitAllButton()!.hidden = isOpen;
    this.searchButton()!.hidden = !isOpen || this.details()!.isExpanded;
    // Without a selection the position button is disabled, since its tap handler counts on a
    // selected order.
    Object.assign(this.positionButton()!, { hidden: !isOpen, disabled: !this.#selected });
  }

  /** Says how old the list is. */
  #showAge(): void {
    // The age comes from the clock and not from counting ticks, so a late tick still tells the
    // right time. At the second tick, about 120,000 ms are passed on.
    const start = Date.now();
    const tell = () => {
      this.#age.text = SelfDispatch.prepareTimerString(Date.now() - start);
    };
    tell();
    clearInterval(this.#ageTimer);
    this.#ageTimer = setInterval(tell, MINUTE);
    this.#age.show();
  }

  #rest(): void {
    // A rest that still lasts is ended first, or its release would be lost when the field is
    // overwritten.
    this.#endRest();
    this.#endRest = restButton(this.searchButton()!);
  }

  #locateSelected(): void {
    this.mapView()!.locateMarker('self-dispatch', this.#selected!, true);
  }

  async #showDetails(openOrder: OpenOrder): Promise<void> {
    const { signal } = this.#visit!;
    this.#mask({ text: filledText('LoadingCurrentOrderDetails', '1') });
    const order = await SelfDispatch.getDetails(openOrder.data.OrderNumber, signal);
    if (signal.aborted) return;
    this.#unmask();
    // If there are no details, or they can't be built, the list comes back. If the pane is open
    // already, its content has been replaced and it needn't be opened again.
    const isShown = order && app.getController('TaskDetailController')!.buildTaskDetails(order, true, false, false);
    if (!isShown) this.#closeDetails();
    else if (!this.details()!.isExpanded) this.#openDetails();
  }

  /** The details take the place of the list. */
  #openDetails(): void {
    const panel = this.details()!;
    panel.docked = 'left';
    panel.bar.text = text('ActivityDetailBarTitle');
    panel.expandedIconCls = 'kep-icon-chevron-left';
    // The dispatch button is made anew at each opening. Its tap is bound in init through the id,
    // so the itemId below has to match that reference.
    panel.toolbar.removeAll({ destroy: true });
    panel.toolbar.add({
      xtype: 'button',
      itemId: 'btndispatch',
      docked: 'right',
      ui: 'primary',
      iconCls: 'md-sd-dispatch-icon',
      text: text('ButtonDispatch'),
    });
    panel.detailPane.activeItem = this.detailsPane();
    panel.expand();
    this.leftPane()!.hide();
    this.#endRest();
    this.#showButtons();
    // The list has just made room, so the map has to take its new size before the marker is
    // located in it.
    this.mapView()!.doResize();
    this.#locateSelected();
  }

  #closeDetails(): void {
    this.details()!.shrink();
    this.leftPane()!.show();
    this.#showButtons();
    this.mapView()!.doResize();
  }

  /** Asks about the selected order, beside what was tapped. */
  #ask(tapped: HTMLElement, own: Point, other: Point): void {
    // The mask without a spinner blocks the screen behind the question. Cancelling removes both.
    this.#mask({ spinner: false });
    this.#panel.ask(this.#selected!.data.IsEmergency);
    this.#panel.showBeside(tapped, own, other);
  }

  async #dispatch(): Promise<void> {
    const { signal } = this.#visit!;
    // Kept for the whole course, since the selection can change during the waits below.
    const order = this.#selected!;
    // Hidden before the new mask goes up: the panel's hide listener takes the mask away.
    this.#panel.hide();
    this.#mask({ text: text('DispatchingOrder') });
    // The signal isn't passed on, so leaving the screen doesn't call the dispatch off. It just
    // keeps the outcome from being shown.
    const outcome = await SelfDispatch.dispatch(order.data.OrderNumber);
    if (signal.aborted) return;
    // The list has to be back before the message can stand beside the row and the row can slide
    // out.
    this.#closeDetails();
    if (outcome === 'dispatched') await this.#tellSuccess(order);
    // An order that is still open keeps its row. With any other outcome the row slides out first
    // and the record is removed afterwards, so that there is a row to animate.
    if (outcome !== 'open') await this.list()!.playExit(order, 'slide');
    // Asked a second time, because the message and the animation take time in which the visit can
    // end.
    if (signal.aborted) return;
    if (outcome !== 'open') getStore('MapSelfDispatchTaskViewStore').remove(order);
    this.list()!.emptyText = text('PressSearchButton');
    this.#unmask();
  }

  /** Says beside the list, long enough to be read, that the order is the crew member's. */
  #tellSuccess(order: OpenOrder): Promise<void> {
    const list = this.list()!;
    list.bringIntoView(order);
    this.#mask({ spinner: false });
    this.#panel.tellSuccess();
    // If the order has no row to show the message beside, it stands beside the list as a whole.
    this.#panel.showBeside(list.rowOf(order) ?? list, 'center left', 'center right');
    return new Promise((done) => setTimeout(done, SUCCESS_TIME));
  }
}
