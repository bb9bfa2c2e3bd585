/*
 * Keeps the list, form, title and order of the host screen in step with the topic in its selector,
 * which is a kind plus an order number. A pick by the user reaches showTopic through the change
 * event, while openHost sets the selector silently and calls showTopic itself. Whatever was open
 * is left before the panes change, so nothing of the former topic stays beside the new list.
 */
import { app } from 'Mobile/app';
import { HostController as Shared } from 'Mobile/controller/HostController';
import { getStore } from 'Mobile/store/getStore';
import { HostContainer } from 'Mobile/view/tablet/HostContainer';
import { topicOf } from 'Mobile/view/tablet/HostSelector';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { findById } from 'framework/ui/registry';

/** What the screen shows for each kind of topic, and what it is called. */
const PANES = {
  REQUEST: { list: 'hostrequestlist', form: 'hostrequestcontainer', title: 'RequestTitleBarMsg' },
  RESPONSE: { list: 'hostresponselist', form: 'hostresponsecontainer', title: 'ResponseTitleBarMsg' },
} as const;

/** On a tablet, a selector chooses between requests and responses, and about which order. Beside the list one is open. */
export class HostController extends Shared {
  protected readonly screen = this.reference('#hostcontainer');
  protected readonly selector = this.reference('#hostleftpaneselector');
  protected readonly refreshButton = this.reference('#btnrefreshlist');
  protected readonly listPane = this.reference('#hostlistpane');
  protected readonly requestList = this.reference('#hostrequestlist');
  protected readonly responseList = this.reference('#hostresponselist');
  protected readonly formContainer = this.reference('#hostformcontainer');

  override init(): void {
    super.init();
    this.control(this.selector, 'change', () => this.showTopic());
    this.control(this.requestList, 'select', (_, { data }) => {
      // The order number comes from the selector, as the row contributes only its cfgObj.
      this.showRequest(data.cfgObj, this.selector()!.topic.orderNumber);
    });
    this.control(this.responseList, 'select', (_, response) => this.showResponse(response));
    this.control(this.responseList, 'latestfetched', () => this.refreshButton()!.busyUntil(this.refresh()));
    // The title depends on the crew's availability as well as on the topic.
    app.on('UserStateChanged', () => this.showTitle());
    this.screen()!.add(new HostContainer());
  }

  /** Begins with the requests about the selected order. */
  openHost(): void {
    this.selector()!.setSilently(topicOf('REQUEST', getStore('TaskDetailStore').getSelectedOrderNumber()).value);
    this.showTopic();
  }

  protected showTopic(): void {
    const { kind, orderNumber } = this.selector()!.topic;
    const { list, form } = PANES[kind];
    this.leaveRequest();
    this.leaveResponse();
    // Replaces the former filter, so switching from order 1000 to 2000 leaves just the responses
    // of 2000.
    this.responseList()!.store!.filters = [({ data }) => data.OrderNumber === orderNumber];
    this.listPane()!.activeItem = findById(list);
    this.formContainer()!.activeItem = findById(form);
    this.showTitle();
    app.getController('ScreenNavigationController')!.setOrder(this.screen()!, orderNumber);
    app.fire('updateToolbarLeftUI');
  }

  protected showTitle(): void {
    const { kind, orderNumber } = this.selector()!.topic;
    // With || an empty order number counts as none, just like a missing one, and the title is
    // filled with the text for Global.
    const title = filledText(PANES[kind].title, orderNumber || text('Global'));
    app
      .getController('ScreenNavigationController')!
      .setTitle(this.screen()!, CrewAvailability.isCrewUnavailable() ? text('Unavailable') : title);
  }

  protected override leaveRequest(): void {
    super.leaveRequest();
    const pane = this.requestPane()!;
    pane.activeItem = pane.cards[0];
    this.requestBar()!.hidden = true;
    // The select handler reads data from the row it is given, so clearing the selection must not
    // reach it.
    this.requestList()!.selectSilently(undefined);
  }

  protected override leaveResponse(): void {
    super.leaveResponse();
    const pane = this.responsePane()!;
    pane.activeItem = pane.cards[0];
    this.responseList()!.selectSilently(undefined);
  }

  /** What was about the order is about nothing in particular from now on. */
  protected override onOrderRemoved(orderNumber: string): void {
    super.onOrderRemoved(orderNumber);
    this.selector()!.hidePicker();
    const { topic } = this.selector()!;
    // Keeps the kind and drops the order: with responses about order 1000 on show, removing 1000
    // leads to responses without an order, while removing 2000 leaves the topic alone.
    if (topic.orderNumber === orderNumber) this.selector()!.value = topicOf(topic.kind).value;
  }
}
