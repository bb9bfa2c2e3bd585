/*
 * Joins the network, the message queue and one button that displays both. Nothing is connected
 * until appActivated fires; from then on network changes go to ConnectivityService, while queue
 * and reach events redraw the button.
 */
import { app } from 'Mobile/app';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { ConnectivityService } from 'Morlan/mobile/comm/ConnectivityService';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { text } from 'Morlan/mobile/common/Localization';
import { Controller } from 'framework/application/Controller';
import { network } from 'platform/Network';

declare module 'framework/application/Application' {
  interface Controllers {
    CommController: CommController;
  }
}

const LARGEST_COUNT = 999;

/** Once a user has signed in, lets the queue follow the network, and shows on the cloud how both are doing. */
export class CommController extends Controller {
  protected readonly pendingMessages = this.reference('#btnpendingqueuemessage');

  override init(): void {
    app.on('appActivated', () => this.onAppActivated());
  }

  protected onAppActivated(): void {
    network.onOnline(() => ConnectivityService.onlineHandler());
    network.onOffline(() => ConnectivityService.offlineHandler());
    // The two handlers above report changes, so a client that is already offline at this point has
    // to be told separately.
    if (!network.online) ConnectivityService.offlineHandler();
    app.on('EVENT_MSG_ENQUEUE', (count) => this.updateMessageQueueCount(count));
    app.on('EVENT_MSG_DEQUEUE', (count) => this.updateMessageQueueCount(count));
    // The events bring a count only when the queue changes, so what is already waiting is shown
    // here.
    this.updateMessageQueueCount(Queue.allCount());
    app.on('reachChanged', () => this.showReach());
    this.showReach();
  }

  protected showReach(): void {
    const button = this.pendingMessages();
    if (!button) return;
    const { isOutOfReach } = Comm;
    button.iconCls = isOutOfReach ? 'm-icon-off-line' : 'kep-icon-sync';
    button.label = text(isOutOfReach ? 'PendingMessagesOffLine' : 'PendingMessages');
  }

  protected updateMessageQueueCount(count: number): void {
    const button = this.pendingMessages();
    if (!button) return;
    // The badge stops at the limit, so 1200 waiting messages show as 999. Zero shows as 0, with
    // the class for an empty queue.
    button.badgeText = String(Math.min(count, LARGEST_COUNT));
    button.badgeCls = count ? 'm-messages-wait' : 'm-no-message-waits';
  }
}
