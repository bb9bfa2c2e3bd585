/*
 * Lists the steps of one switching order in a floating panel. The constructor puts a StoreView
 * over the shared step store and has the list configured for such steps; showSteps then picks the
 * order by a filter. It sets that filter and nothing else, so opening the panel is up to the
 * caller.
 */
import type { StepDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { FloatingPanelBase } from 'Mobile/view/FloatingPanelBase';
import { text } from 'Morlan/mobile/common/Localization';
import { configureSwitchingOrderStepList } from 'Morlan/ux/configured/templates';
import { StoreView } from 'framework/data/StoreView';
import type { List } from 'framework/ui/List';

declare module 'framework/ui/ids' {
  interface Ids {
    switchingordersteplistpopup: SwitchingOrderStepListPopup;
    switchingordersteplist: List<StepDetailData>;
  }
}

/** Shows all steps of a switching order, other crews' steps included. */
export class SwitchingOrderStepListPopup extends FloatingPanelBase {
  constructor() {
    super({
      id: 'switchingordersteplistpopup',
      hideOnMaskTap: true,
      width: 'max(25%, 280px)',
      height: 'var(--target-height)',
      items: [
        {
          xtype: 'list',
          id: 'switchingordersteplist',
          selectable: false,
          pullRefresh: true,
          // Steps aren't kept on the device: after each start they have to come first.
          emptyText: text('StepsToCome'),
        },
      ],
    });
    this.element.ariaLabel = text('Steps');
    const list = this.down('#switchingordersteplist')!;
    // The filter goes on this view, not on the store from getStore, which keeps the steps of the
    // other orders.
    list.store = new StoreView({ source: getStore('SwitchingOrderStepStore') });
    configureSwitchingOrderStepList(list);
  }

  showSteps(workOrderNumber: string): void {
    // Replaces the whole array of filters, so the order shown before doesn't narrow the next one.
    // An order without steps leaves the list empty, with its emptyText.
    this.down('#switchingordersteplist')!.store!.filters = [({ data }) => data.WorkOrderNumber === workOrderNumber];
  }
}
