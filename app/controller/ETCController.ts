/*
 * Takes a time estimate for the order that the inherited showPanel has stored, and passes it on
 * with the order and activity numbers. Closing also resets the time field, so that an estimate for
 * one order doesn't turn up under the next.
 */
import { estimatedTimeEntry } from 'Mobile/view/orderEntries';
import { text } from 'Morlan/mobile/common/Localization';
import { ETC } from 'Morlan/mobile/logic/ETC';
import { showAlert } from 'framework/ui/MessageBox';
import { EntryPanelController } from './EntryPanelController';

declare module 'framework/application/Application' {
  interface Controllers {
    ETCController: ETCController;
  }
}

/** Lets the crew say how long an order will still take. */
export class ETCController extends EntryPanelController {
  protected readonly entry = estimatedTimeEntry;
  protected readonly panel = this.reference('#panelETC');
  protected readonly submitButton = this.reference('#btnETCSubmit');
  protected readonly cancelButton = this.reference('#btnETCCancel');
  protected readonly time = this.reference('#estimatedTime');

  protected submit(): void {
    const { minutes } = this.time()!;
    // Zero minutes count as no entry. Returning here keeps the panel open for another try.
    if (!minutes) {
      showAlert(text('ErrorHeader'), text('ETCValidationError'));
      return;
    }
    const { OrderNumber, ActivityNumber } = this.order!.data;
    ETC.updateETC(OrderNumber, ActivityNumber, minutes);
    this.close();
  }

  protected override close(): void {
    this.time()!.reset();
    super.close();
  }
}
