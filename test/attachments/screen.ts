/*
 * Provides a minimal attachments screen for tests, made of a list, a download button and a button
 * that opens the list for an order. The controller connects the list to the behaviour it inherits,
 * while startScreen prepares orders and connection, starts the app with this one controller and
 * builds the page. A test calls startScreen once and then open for each order it wants to show.
 */
import { app } from 'Mobile/app';
import { AttachmentsController } from 'Mobile/controller/AttachmentsController';
import type { AttachmentsData } from 'Mobile/model/AttachmentsModel';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { AttachmentsButton } from 'Mobile/view/AttachmentsButton';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { genAttachmentsItemTpl } from 'Morlan/ux/configured/listRows';
import type { Button } from 'framework/ui/Button';
import type { List } from 'framework/ui/List';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { find } from 'framework/ui/registry';
import { connect } from '../configuration/sample';
import { startOrders } from '../orders/support';

declare module 'framework/ui/ids' {
  // Gives the two ids their types, so that looking them up yields a list and a button without
  // casts.
  interface Ids {
    list: List<AttachmentsData>;
    all: Button;
  }
}

/** The plainest screen that shows attachments. */
export class Screen extends AttachmentsController {
  readonly takesPhotos = false;
  /**
   * Called as a function wherever it is used, since the controller is started before the list is
   * on the page.
   */
  protected readonly documents = this.reference('#list');
  protected readonly downloadAllButton = this.reference('#all');
  protected readonly downloadIcon = 'kep-icon-download-all';

  override init(): void {
    super.init();
    this.control(this.documents, 'itemtap', (_list, _index, _row, record) => this.onAttachmentTap(record));
    this.control(this.documents, 'hide', () => this.onScreenClosed());
  }

  /**
   * Works in two steps: the promise stands for loading the screen, and the function it yields
   * shows it. The list is on the page already, so there is nothing to load.
   */
  protected loadScreen = async () => () => this.documents()!.show();
  protected closeScreen = () => this.documents()!.hide();
}

/** Starts a client that has this screen, a button that opens it for the documents of an order, and nothing else. */
export async function startScreen(): Promise<void> {
  // Takes the time out of the slides, so that tests need not wait for them.
  document.documentElement.style.setProperty('--slide', '0ms');
  await startOrders();
  await connect();
  loadLocalizedStrings();
  app.start({ controllers: [Screen] });
  const mainPane = new Root().add({ xtype: 'container', id: 'mainpane' });
  mainPane.add(
    { xtype: 'toolbar', items: [new AttachmentsButton()] },
    { xtype: 'button', id: 'all' },
    {
      xtype: 'list',
      id: 'list',
      height: 400,
      hidden: true,
      selectable: false,
      store: getStore('AttachmentsStore'),
      rowTemplate: genAttachmentsItemTpl(),
    },
  );
}

export const button = () => find('attachmentsbutton')!;

export function open(order: Order): void {
  // The record has to be set before the click, as the button opens the documents of the record it
  // holds.
  button().record = order;
  button().element.click();
}
