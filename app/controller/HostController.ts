import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { FormIndexCache } from 'Morlan/mobile/common/FormIndexCache';
import { text } from 'Morlan/mobile/common/Localization';
import { Host } from 'Morlan/mobile/logic/Host';
import { HostResponseIOManager, type ListedResponse } from 'Morlan/mobile/logic/HostResponseIOManager';
import { getResponseRecord } from 'Morlan/mobile/logic/host/latestResponses';
import { openRequest, RequestSubject } from 'Morlan/mobile/logic/host/requests';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { Controller } from 'framework/application/Controller';
import { followRecords } from 'framework/data/followRecords';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import { showAlert } from 'framework/ui/MessageBox';
import type { Toolbar } from 'framework/ui/Toolbar';

declare module 'framework/application/Application' {
  interface Controllers {
    HostController: HostController;
  }
}

declare module 'framework/ui/ids' {
  interface Ids {
    hostrequestcontainer: Container;
    hostrequestbar: Toolbar;
    btnhostsubmit: Button;
    hostresponsecontainer: Container;
  }
}

/**
 * Has the crew ask the host for something, and shows what the host has said. Phone and tablet have screens of their own.
 * It loads with the first of them.
 */
export abstract class HostController extends Controller {
  protected readonly requestPane = this.reference('#hostrequestcontainer');
  /** The buttons of a request. There is none in a form that nobody has set up. */
  protected readonly requestBar = this.reference('#hostrequestcontainer #hostrequestbar');
  protected readonly sendButton = this.reference('#hostrequestcontainer #btnhostsubmit');
  protected readonly responsePane = this.reference('#hostresponsecontainer');

  /** What shows, or is about to. */
  #response: ListedResponse | undefined;

  override init(): void {
    this.control(this.sendButton, 'tap', () => Host.sendHostRequest());
    openRequest.on('ready', (isReady) => {
      this.sendButton()!.disabled = !isReady;
    });
    app.on('hostRequestSubmitted', (formName) => this.onRequestSubmitted(formName));
    app.on('hostRequestRefused', () => {
      const { form, subject } = openRequest;
      // An empty one gives way to the one that has come back.
      if (form?.record && !subject!.isWanted(form.record)) openRequest.open(this.requestPane()!, subject!);
    });
    app.on('orderRemoved', (orderNumber, wasActive, _, disableAlert) => {
      const { form } = openRequest;
      const request = form?.isVisible ? form.record?.data : undefined;
      const isLost = request?.IsDraft && request.OrderNumber === orderNumber;
      // Of the active order the crew hears anyway.
      if (isLost && !wasActive && !disableAlert) showAlert(text('WarningHeader'), text('OrderRemoved'));
      this.onOrderRemoved(orderNumber);
    });
    getStore('HostRequestStore').on('recordUpdated', (request) => {
      const { form } = openRequest;
      if (request === form?.record) Validation.validateForm(form);
    });
    const responses = getStore('HostResponseListStore');
    followRecords(responses, () => {
      if (this.#response && !this.#response.isHeldBy(responses)) this.leaveResponse();
    });
  }

  /** Shows the requests that the crew can make: so the screen begins each time. */
  abstract openHost(): void;

  /** Opens a form of `HostRequestListStore`, about an order or in general, as the crew has left it. */
  protected async showRequest(formName: string, orderNumber: string | null | undefined): Promise<void> {
    this.requestBar()!.hidden = !getConfigValue(formName)?.formPanel;
    await openRequest.open(this.requestPane()!, new RequestSubject(formName, orderNumber));
  }

  /** Shows what the host has said. From then on it counts as read. */
  protected async showResponse(response: ListedResponse): Promise<void> {
    this.#response = response;
    HostResponseIOManager.updateHostResponseIsRead(response);
    const formName = `${response.data.FormName}_Detail`;
    await Picklist.loadFormPickLists(formName);
    if (this.#response !== response) return;
    const cache = FormIndexCache.HOST_DETAIL_PANE_CACHE;
    FormPanelBuilder.buildDetailContainer(this.responsePane()!, formName, getResponseRecord(response), cache);
  }

  /** Has the server asked for what is new. */
  protected refresh(): Promise<void> {
    return NotificationHandler.refresh();
  }

  /** There is no request to go on with: the screen shows which there are. */
  protected leaveRequest(): void {
    openRequest.close();
  }

  /** There is no response to read any more, or the crew has read it. */
  protected leaveResponse(): void {
    this.#response = undefined;
  }

  protected onRequestSubmitted(_formName: string): void {
    this.leaveRequest();
  }

  /** Responses about the order have gone by now. */
  protected onOrderRemoved(orderNumber: string): void {
    if (openRequest.subject?.owner.data.OrderNumber === orderNumber) this.leaveRequest();
  }
}
