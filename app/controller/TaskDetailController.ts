import { type Activity, isSwitchingStep, type Order } from 'Mobile/model/TaskDetailModel';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { FormIndexCache } from 'Morlan/mobile/common/FormIndexCache';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { Task } from 'Morlan/mobile/logic/Task';
import { Controller } from 'framework/application/Controller';
import type { Container } from 'framework/ui/Container';

declare module 'framework/application/Application' {
  interface Controllers {
    TaskDetailController: TaskDetailController;
  }
}

type OrderOrActivity = Order | Activity;

/** Finds the form that shows the details of an order or an activity. Phone and tablet each build it in their place. */
export class TaskDetailController extends Controller {
  declare readonly events: {
    /** The details are to be shown in this form; without one nothing is. */
    buildTaskDetails: [
      formName: string | null,
      record: OrderOrActivity | null,
      isOrderDetail: boolean,
      showAttachments: boolean,
      hasActivityData: boolean,
    ];
  };

  /** How often something else was to be shown. */
  #requests = 0;

  /** Shows an order, or one of its activities. Gives whether there is a form for it. */
  buildTaskDetails(
    record: OrderOrActivity | null | undefined,
    isOrderDetail: boolean,
    showAttachments = true,
    hasActivityData = true,
  ): boolean {
    if (!record) {
      Logger.error('buildTaskDetails(): No record defined');
      return false;
    }
    const type = (isOrderDetail && typeOfOrder(record)) || record.data.ActivityType;
    if (!type) {
      Logger.error('buildTaskDetails(): Cannot find activity type');
      return false;
    }
    const formName = `${type}_Detail`;
    const show = () => this.fire('buildTaskDetails', formName, record, isOrderDetail, showAttachments, hasActivityData);
    const request = ++this.#requests;
    if (Picklist.hasFormPickLists(formName)) {
      show();
      return true;
    }
    // Meanwhile nobody takes the details of another order for those of this one.
    this.#fireClear();
    Picklist.loadFormPickLists(formName).then(() => {
      if (request === this.#requests) show();
    });
    return true;
  }

  clearTaskDetails(): void {
    this.#requests++;
    this.#fireClear();
  }

  /** Builds the details in their place, or clears that. */
  protected fill(place: Container, formName: string | null, record: OrderOrActivity | null): void {
    const cache = FormIndexCache.TASK_DETAIL_PANE_CACHE;
    if (formName && record) FormPanelBuilder.buildDetailContainer(place, formName, record, cache);
    else place.activeItem = undefined;
  }

  #fireClear(): void {
    this.fire('buildTaskDetails', null, null, false, false, false);
  }
}

/** An order with a single activity shows the details of that. */
function typeOfOrder(order: OrderOrActivity): string | undefined {
  if (isSwitchingStep(order.data)) return 'WorkOrderRecord';
  return Task.isMultiActivity(order) ? 'Order' : undefined;
}
