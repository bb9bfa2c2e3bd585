/*
 * Runs the host screen, in which the two lists, an open request and an open response take turns as
 * the active item. Opening fills the order line and slides to a pane, leaving slides back to the
 * lists, and the shared class is called for the content. The screen is added in init, so that has
 * to run before openHost, which first leaves whatever was open and then offers the selected order.
 * A request goes with the order chosen in the field, while a response brings its own.
 */
import { HostController as Shared } from 'Mobile/controller/HostController';
import type { HostRequestListData } from 'Mobile/model/HostRequestListModel';
import { getStore } from 'Mobile/store/getStore';
import { HostPane } from 'Mobile/view/phone/HostPane';
import { text } from 'Morlan/mobile/common/Localization';
import type { ListedResponse } from 'Morlan/mobile/logic/HostResponseIOManager';
import { openRequest } from 'Morlan/mobile/logic/host/requests';
import { followRecords } from 'framework/data/followRecords';
import type { Container } from 'framework/ui/Container';
import { onceLeft } from 'framework/ui/transitions';

/** On a phone, requests and responses have a tab each. What is opened there takes the place of both, and leads back. */
export class HostController extends Shared {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly taskPane = this.reference('#taskPane');
  protected readonly screen = this.reference('#hostPane');
  protected readonly lists = this.reference('#hostMainContainer');
  protected readonly closeButton = this.reference('#closeHostButton');
  protected readonly refreshButton = this.reference('#refreshHostButton');
  protected readonly tabs = this.reference('#hostTabPanel');
  protected readonly orderField = this.reference('#selectOrderField');
  protected readonly requestList = this.reference('#hostRequestList');
  protected readonly responseTab = this.reference('#hostResponseTabPanel');
  protected readonly responseList = this.reference('#hostResponseList');
  protected readonly requestTitle = this.reference('#hostRequestTitle');
  protected readonly requestBackButton = this.reference('#hostrequestcontainer #backToHostButton');
  protected readonly responseBackButton = this.reference('#hostresponsecontainer #backToHostButton');

  override init(): void {
    super.init();
    this.control(this.closeButton, 'tap', () => {
      this.mainPane()!.activate(this.taskPane(), { type: 'slide', direction: 'down' });
    });
    this.control(this.refreshButton, 'tap', (button) => button.busyUntil(this.refresh()));
    this.control(this.requestList, 'itemtap', (_list, _index, _row, { data }) => {
      this.onRequestTap(data);
    });
    this.control(this.responseList, 'itemtap', (_list, _index, _row, response) => {
      this.onResponseTap(response);
    });
    this.control(this.requestBackButton, 'tap', () => this.leaveRequest());
    this.control(this.responseBackButton, 'tap', () => this.leaveResponse());
    this.mainPane()!.add(new HostPane());
    // Read only now, since the list belongs to the screen that was just added.
    const { store } = this.responseList()!;
    followRecords(store!, () => this.#countResponses());
    // Responses may be in the store already, and the badge should not wait for the next change.
    this.#countResponses();
  }

  /** Whatever was open before, the lists show. Requests are about the selected order, unless the crew chooses otherwise. */
  openHost(): void {
    this.leaveRequest();
    this.leaveResponse();
    this.#offerOrder(getStore('TaskDetailStore').getSelectedOrderNumber());
    this.mainPane()!.activate(this.screen(), { type: 'slide', direction: 'up' });
  }

  protected onRequestTap({ extName, cfgObj }: HostRequestListData): void {
    this.requestTitle()!.title = extName;
    // Read once, so that the order line and the request are about the same order.
    const orderNumber = this.orderField()!.value;
    this.#open(this.requestPane()!, orderNumber);
    this.showRequest(cfgObj, orderNumber);
  }

  protected onResponseTap(response: ListedResponse): void {
    // It may have to wait for its pick lists, and the one before is still there.
    this.responsePane()!.activeItem = undefined;
    this.#open(this.responsePane()!, response.data.OrderNumber);
    this.showResponse(response);
  }

  /** The form goes once it has left the screen. */
  protected override leaveRequest(): void {
    const pane = this.requestPane()!;
    // Settled before the slide starts, while the shared part waits until the pane has left; with
    // no open form this is skipped.
    openRequest.form?.settle();
    this.#leave(pane);
    onceLeft(pane.element, () => super.leaveRequest());
  }

  protected override leaveResponse(): void {
    // Unlike with a request, the shared part runs at once, before the slide.
    super.leaveResponse();
    this.#leave(this.responsePane()!);
  }

  /** Shows for a moment which request it was. */
  protected override onRequestSubmitted(formName: string): void {
    super.onRequestSubmitted(formName);
    // The form name is matched with cfgObj, the value that showRequest was given; a request that
    // is not listed is not highlighted.
    const request = getStore('HostRequestListStore').findAllExact('cfgObj', formName);
    if (request) this.requestList()!.highlight(request, 'm-highlightlistitem');
  }

  protected override onOrderRemoved(orderNumber: string): void {
    super.onOrderRemoved(orderNumber);
    const field = this.orderField()!;
    // An order that the field does not offer leaves the crew's choice alone. With 1001 on offer,
    // the removal of 2002 ends here, while that of 1001 closes the picker and leaves only the
    // general choice.
    if (!field.options.some(({ value }) => value === orderNumber)) return;
    field.hidePicker();
    this.#offerOrder();
  }

  #offerOrder(orderNumber?: string | null): void {
    const field = this.orderField()!;
    const general = { text: text('Global'), value: '' };
    field.options = orderNumber ? [general, { text: orderNumber, value: orderNumber }] : [general];
    field.value = orderNumber ?? '';
  }

  #open(pane: Container, orderNumber: string | null | undefined): void {
    pane.down('#orderLine')!.record = getStore('TaskDetailStore').getById(orderNumber);
    this.screen()!.activate(pane, { type: 'slide', direction: 'left' });
  }

  /** The crew may be there already, or have opened something else. */
  #leave(pane: Container): void {
    const screen = this.screen()!;
    // openHost leaves both panes in turn, but the screen has one active item, so at most one slide
    // back comes of it.
    if (screen.activeItem === pane) screen.activate(this.lists(), { type: 'slide', direction: 'right' });
  }

  #countResponses(): void {
    // All responses in the list count, not just new ones.
    this.tabs()!.tabOf(this.responseTab()!)!.badgeText = this.responseList()!.store!.count;
  }
}
