import { app } from 'Mobile/app';
import { MapController as Shared } from 'Mobile/controller/MapController';
import { isStepOf, isSwitchingStep, type Order, type StepRecord } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import type { MapView } from 'Mobile/view/MapView';
import type { MapFeature } from 'Morlan/mobile/common/workflow/stateTables';
import type { DataRecord } from 'framework/data/DataRecord';
import { paintedFrame } from 'framework/ui/frames';

interface Feature {
  /** All orders are on the map, not the selected one alone. */
  showsAll?: boolean;
  showsWay?: boolean;
  /** No order of the crew is on the map. */
  hidesOrders?: boolean;
  /** The activities of the selected order are. */
  showsActivities?: boolean;
}

const FEATURES: Readonly<Record<MapFeature, Feature>> = {
  orders: { showsAll: true },
  driving_direction: { showsWay: true },
  active_order: {},
  active_activities: { hidesOrders: true, showsActivities: true },
  selfDispatch: { hidesOrders: true },
};

/** What the map is to show. */
interface Subject extends Feature {
  order: Order | undefined;
  /** The switching order whose steps are on the map, in place of its pins. */
  workOrder: string | undefined;
  /** Only when this changes, the map moves. Otherwise it stays as the user left it. */
  key: string;
}

/** Has the tablet's map follow the work, and keeps it in step with the list of orders. */
export class MapController extends Shared {
  protected readonly mapPane = this.reference('#mappane');
  protected readonly taskList = this.reference('#tasklist');
  protected readonly viewButtons = this.reference('#tasksegmentedbtn');
  protected readonly mapButton = this.reference('#btnmap');
  protected readonly stepList = this.reference('#switchingordersteplist');
  protected readonly stepListPopup = this.reference('#switchingordersteplistpopup');

  /** The key of what the map shows. */
  #shown = '';
  /** What else is to be done with the map, once it shows its subject. */
  #next: ((view: MapView) => void) | undefined;

  override init(): void {
    super.init();
    this.control(this.mapPane, 'activate', () => this.#follow());
    this.control(this.taskList, 'selectionchange', () => this.#follow());
    this.control(this.taskList, 'itemtap', () => this.onTaskListItemTap());
    this.control(this.mapView, 'markerselected', (_, record) => this.onMarkerSelected(record));
    this.control(this.stepList, 'itemtap', (_list, _index, _row, step) => this.#goToStep(step));
    this.control(this.stepListPopup, 'show', () => this.#follow());
    this.control(this.stepListPopup, 'hide', () => this.#return());
    app.on('activeStepUpdated', (workOrder) => {
      const row = getStore('TaskDetailStore').getSelectedRow();
      if (row && isStepOf(row.data, workOrder)) this.#return();
    });
    // Nobody looks for a step any more that is done. The next one can have its turn already.
    app.on('completedOrder', ({ data }) => {
      if (isSwitchingStep(data)) this.#shown = '';
    });
    app.on('locateActivity', (activity, withDetails) => {
      this.viewButtons()!.press(this.mapButton()!);
      this.#follow(() => app.getController('ActivityMapController')!.locate(activity, withDetails));
    });
    app.on('handleUnavailable', (order) => order && this.#selectRow(order), { last: true });
  }

  /** Also leads back to the order that was selected before. */
  protected onTaskListItemTap(): void {
    this.#shown = '';
    this.#follow();
  }

  protected onMarkerSelected(record: DataRecord): void {
    const order = getStore('TaskDetailStore').getById(record.id);
    // A step has the number of its order.
    if (order !== record || !this.taskList()!.isVisible) return;
    this.#selectRow(order);
    // The map is there already. Only where a step takes the place of the pin, that is to be selected instead.
    const { key, workOrder } = this.#subject();
    this.#shown = key;
    if (workOrder) this.#goToStep(order);
  }

  #selectRow(order: Order): void {
    const list = this.taskList()!;
    const { WorkOrderNumber } = order.data;
    const row = isSwitchingStep(order.data) ? getStore('TaskDetailStore').getFirstStepOf(WorkOrderNumber) : order;
    if (!row || row === list.selected) return;
    list.selected = row;
    list.scrollToSelected(row, list.getGroupOffset(row));
  }

  #goToStep(step: StepRecord | Order): void {
    this.#follow((view) => view.locateMarker('switching-steps', step, true));
  }

  /** Goes back to what is selected in the list, if its marker had to give way to others. */
  #return(): void {
    this.#follow((view) => {
      if (!view.selectedRecord) this.#locate(view, this.#subject());
    });
  }

  /** Waits until a change can be seen: on its way it may select other orders and show other screens. */
  async #follow(next = this.#next): Promise<void> {
    this.#next = next;
    await paintedFrame();
    this.whenReady((view) => this.#show(view));
  }

  #subject(): Subject {
    const { feature } = this.mapPane()!;
    const { showsAll, showsWay, hidesOrders } = FEATURES[feature];
    if (hidesOrders) return { order: undefined, workOrder: undefined, key: feature };
    const orders = getStore('TaskDetailStore');
    const order = showsAll ? orders.getSelectedRow() : orders.getSelectedRecord();
    const wantsSteps = order && isSwitchingStep(order.data) && (showsAll || this.stepListPopup()?.isVisible);
    const number = wantsSteps ? order.data.WorkOrderNumber! : '';
    const workOrder = getStore('SwitchingOrderStepStore').getSteps(number).length ? number : undefined;
    return { showsAll, showsWay, order, workOrder, key: `${feature} ${(showsAll && workOrder) || order?.id}` };
  }

  #show(view: MapView): void {
    const { showsActivities } = FEATURES[this.mapPane()!.feature];
    const activityMap = app.getController('ActivityMapController');
    if (showsActivities && !activityMap) {
      this.#loadActivityMap();
      return;
    }
    const subject = this.#subject();
    this.#choosePins(subject);
    view.showAllMarkers('switching-steps');
    activityMap?.showActivities(showsActivities ? getStore('TaskDetailStore').getSelectedRecord() : undefined);
    if (subject.key !== this.#shown) this.#lead(view, subject);
    this.#shown = subject.key;
    this.#next?.(view);
    this.#next = undefined;
  }

  /** What reviews activities on the map loads when they are first to be seen there. */
  async #loadActivityMap(): Promise<void> {
    const { ActivityMapController } = await import('./ActivityMapController');
    app.startLate(ActivityMapController);
    this.#follow();
  }

  #choosePins({ showsAll, order, workOrder }: Subject): void {
    const steps = getStore('SwitchingOrderStepStore');
    const isStep = ({ id, data }: Order) => data.WorkOrderNumber === workOrder && !!steps.getById(id);
    getStore('MapSwitchingOrderStepViewStore').filters = [({ data }) => data.WorkOrderNumber === workOrder];
    getStore('MapTaskDetailViewStore').filters = [(one) => (showsAll || one === order) && !isStep(one)];
  }

  #lead(view: MapView, subject: Subject): void {
    const { order, showsWay } = subject;
    view.route(showsWay ? order : undefined);
    if (!order) view.deselectMarkers();
    else if (showsWay) view.selectMarker('current-tasks', order);
    else this.#locate(view, subject);
  }

  /** Of a switching order, the list stands for all steps. The one that has its turn is what matters. */
  #locate(view: MapView, { showsAll, order, workOrder }: Subject): void {
    if (showsAll && workOrder) {
      const step = getStore('SwitchingOrderStepStore').getActiveStep(workOrder);
      if (step) view.locateMarker('switching-steps', step, true);
    } else if (order) {
      view.locateMarker('current-tasks', order, true);
    }
  }
}
