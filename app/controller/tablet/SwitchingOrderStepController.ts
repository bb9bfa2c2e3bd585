import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { SwitchingOrderStepListPopup } from 'Mobile/view/tablet/SwitchingOrderStepListPopup';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { displayServerMessage } from 'Morlan/mobile/common/utilities/serverMessages';
import { Step } from 'Morlan/mobile/logic/Step';
import { Controller } from 'framework/application/Controller';
import type { List } from 'framework/ui/List';
import { busyMask, hideMask, showMask } from 'framework/ui/masks';

declare module 'framework/application/Application' {
  interface Controllers {
    SwitchingOrderStepController: SwitchingOrderStepController;
  }
}

/** Shows the steps of the selected switching order, and which of them has its turn. */
export class SwitchingOrderStepController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly taskContentContainer = this.reference('#taskcontentcontainer');
  protected readonly popup = this.reference('#switchingordersteplistpopup');
  protected readonly stepList = this.reference('#switchingordersteplist');
  protected readonly taskSegmentedButton = this.reference('#tasksegmentedbtn');
  protected readonly mapButton = this.reference('#btnmap');

  override init(): void {
    this.control(this.stepList, 'latestfetched', (list) => this.onRefresh(list));
    this.control(this.stepList, 'itemtap', () => this.taskSegmentedButton()!.press(this.mapButton()!));
    app.on('activeStepUpdated', () => this.#scrollToActiveStep());
    app.on('stepsAnswered', (isSuccessful, response) => this.#endRefresh(isSuccessful ? undefined : response));
    app.on('connectivityChanged', (isConnected) => isConnected || this.#endRefresh());
    app.on('orderRemoved', () => {
      if (!getStore('TaskDetailStore').getSelectedWorkOrderRecord()) this.popup()?.hide();
    });
  }

  showPanel(order: Order): void {
    const popup = this.popup() ?? this.mainPane()!.add(new SwitchingOrderStepListPopup());
    popup.showSteps(order.data.WorkOrderNumber!);
    // There it leaves the middle of the map free, where a step shows that is tapped.
    popup.showBeside(this.taskContentContainer()!, 'bottom left', 'bottom left');
    this.#scrollToActiveStep();
  }

  /** Without a network the steps come by themselves, once there is one. */
  protected onRefresh(list: List): void {
    const order = getStore('TaskDetailStore').getSelectedWorkOrderRecord();
    if (!order) return;
    if (Comm.getNetworkConnectivity()) showMask(list);
    Step.loadSteps(order.data.WorkOrderNumber!);
  }

  /** Only who has asked for the steps by hand hears that they can't be had. */
  #endRefresh(failure?: ServerResponse): void {
    const list = this.stepList();
    if (!list || !busyMask(list)) return;
    hideMask(list);
    if (failure) displayServerMessage(failure, this);
  }

  /** The step before it stays in view. */
  #scrollToActiveStep(): void {
    const list = this.stepList();
    const steps = list?.store?.records ?? [];
    const before = steps[steps.findIndex(({ data }) => data.isActiveStep) - 1];
    if (before) list!.scrollToSelected(before);
  }
}
