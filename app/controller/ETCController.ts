import { estimatedTimeEntry } from 'Mobile/view/orderEntries';
import { text } from 'Morlan/mobile/common/Localization';
import { ETC } from 'Morlan/mobile/logic/ETC';
import { create } from 'framework/ui/factory';
import { showAlert } from 'framework/ui/MessageBox';
import type { Panel } from 'framework/ui/Panel';
import { OrderPanelController } from './OrderPanelController';

declare module 'framework/application/Application' {
  interface Controllers {
    ETCController: ETCController;
  }
}

/** Lets the crew say how long an order will still take. */
export class ETCController extends OrderPanelController {
  protected readonly panel = this.reference('#panelETC');
  protected readonly submitButton = this.reference('#btnETCSubmit');
  protected readonly cancelButton = this.reference('#btnETCCancel');
  protected readonly time = this.reference('#estimatedTime');

  protected createPanel(): Panel {
    return create({ xtype: 'entryPanel', ...estimatedTimeEntry() });
  }

  protected submit(): void {
    const { minutes } = this.time()!;
    if (!minutes) {
      showAlert(text('ErrorHeader'), text('ETCValidationError'));
      return;
    }
    const { OrderNumber, ActivityNumber } = this.order!.data;
    const { commAccepted, commMsg } = ETC.updateETC(OrderNumber, ActivityNumber, minutes);
    if (commAccepted) this.close();
    else showAlert(text('ErrorHeader'), commMsg);
  }

  protected override close(): void {
    this.time()!.reset();
    super.close();
  }
}
