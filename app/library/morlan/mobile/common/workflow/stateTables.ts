import type { OrderState } from 'Mobile/model/TaskDetailModel';

/** What the next-operation button can do with an order. */
export type Operation = 'select' | 'acknowledgement' | 'enroute' | 'resume' | 'onsite' | 'complete';

/** What the map is to show. */
export type MapFeature = 'orders' | 'driving_direction' | 'active_order' | 'active_activities' | 'selfDispatch';

type LeftPane = 'taskListContainer' | 'wfsubmittedupdates' | 'selfDispatchListContainer';
type CentrePane = 'mappane' | 'righttaskdetailspane' | 'wftaskupdatepane';

/** A button below the order that chooses what is seen of it. */
interface View {
  id: string;
  /** The key of its text. */
  text: string;
}

/** How the tablet shows an order. What stands in the panes is named by its id. */
export interface ScreenLayout {
  /** The key of the title. An empty one only says when the crew is unavailable. */
  title: string;
  views: readonly View[];
  /** The view that shows at first. */
  pressed: string;
  /** Without anything the pane is hidden. */
  leftPane?: LeftPane;
  /** The first one is in front. */
  centrePane: readonly CentrePane[];
  mapFeature: MapFeature;
  nextOperation: { action: Operation; disabled?: boolean; hidden?: boolean };
  /** What the bars have, by the ids. Usually that is what leads on with an order, and back to the list. */
  bars?: readonly string[];
}

/** By the name of the order's state. */
type StateTable = { readonly [name in OrderState['name']]?: ScreenLayout };

const DETAILS = { id: 'btndetails', text: 'ButtonDetails' };
const MAP = { id: 'btnmap', text: 'Map' };
const FORMS = { id: 'btnupdateforms', text: 'Forms' };
const TO_DO = { id: 'btnactivitylist', text: 'ButtonNotYetReviewed' };
const GOOD = { id: 'btngoodactivitylist', text: 'ButtonReviewedGood' };
const ISSUES = { id: 'btnissueactivitylist', text: 'ButtonReviewedIssue' };

/** Where the crew chooses an order. */
export const HOME: ScreenLayout = {
  title: '',
  views: [DETAILS, MAP],
  pressed: 'btnmap',
  leftPane: 'taskListContainer',
  centrePane: ['mappane', 'righttaskdetailspane'],
  mapFeature: 'orders',
  nextOperation: { action: 'select', hidden: true },
};

/** Where the crew finds orders that it could take. */
export const SELF_DISPATCH: ScreenLayout = {
  ...HOME,
  leftPane: 'selfDispatchListContainer',
  centrePane: ['mappane'],
  mapFeature: 'selfDispatch',
  bars: ['leftToolBarTitle'],
};

const enroute: ScreenLayout = {
  title: 'Enroute',
  views: [DETAILS, MAP],
  pressed: 'btnmap',
  centrePane: ['mappane'],
  mapFeature: 'driving_direction',
  nextOperation: { action: 'onsite' },
};

const onsite: ScreenLayout = {
  title: 'OnSite',
  views: [DETAILS, MAP, FORMS],
  pressed: 'btndetails',
  centrePane: ['righttaskdetailspane', 'mappane'],
  mapFeature: 'active_order',
  nextOperation: { action: 'complete', disabled: true },
};

/** An inspection. */
const simpleActivities: StateTable = {
  enroute,
  onsite: { ...onsite, views: [DETAILS, MAP, TO_DO, GOOD, ISSUES], mapFeature: 'active_activities' },
};

/** Maintenance, where an activity with an issue counts as completed. */
const activities: StateTable = {
  enroute,
  onsite: {
    ...onsite,
    views: [DETAILS, MAP, TO_DO, { ...ISSUES, text: 'Completed' }],
    mapFeature: 'active_activities',
  },
};

/** Work that consists of its forms. */
const forms: StateTable = {
  enroute,
  onsite: {
    ...onsite,
    pressed: 'btnupdateforms',
    leftPane: 'wfsubmittedupdates',
    centrePane: ['wftaskupdatepane', 'mappane'],
  },
};

/** The states of each workflow, by its id. */
export const stateLookUp: { readonly [workflowId: string]: StateTable } = {
  REGULAR: { enroute, onsite },
  MULTIPLE_ACTIVITY_ORDER_SIMPLE: simpleActivities,
  MULTIPLE_ACTIVITY_ORDER_NOT_SIMPLE: activities,
  '$NON-CUST3$': forms,
  SCADA: forms,
};
