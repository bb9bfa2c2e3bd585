/*
 * Turns template texts of the configuration into functions that draw rows, and sets up lists with
 * them. A text is fetched by name with a default, compiled by compileTemplate against the table of
 * operations, and kept in a cache shared by the whole module. Lists get such a function as their
 * row template, while the map functions draw one record at once. Some operations lead back into
 * this module, so one configured template can draw another inside it.
 */
import { type ActivityDetailData, isSwitchingStep, type TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { findStore } from 'Mobile/store/getStore';
import { orderGrouper } from 'Mobile/store/orderGrouper';
import { type DisplayMode, PickListUtil } from 'Morlan/common/PickListUtil';
import { getConfigValue, getOpValue } from 'Morlan/mobile/common/config/access';
import type { TemplateName } from 'Morlan/mobile/common/config/ConfigValues';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { Template } from 'framework/ui/Component';
import type { List } from 'framework/ui/List';
import { html, type Markup } from 'framework/ui/markup';
import {
  genActivitySummaryBtns,
  genGoodActivitySummarySysFields,
  genIssueActivitySummarySysFields,
} from './activitySummary';
import { compileTemplate, type Operations } from './compileTemplate';
import { rowButton } from './rowButton';
import * as stepOperations from './stepOperations';
import * as utilities from './templateOperations';

/**
 * The prefix and the property name make up the full name a template must use, so renaming an
 * exported function of these modules breaks the templates that call it.
 */
const called = (owner: string, operations: object) =>
  Object.entries(operations).map(([name, operation]) => [`Morlan.${owner}.${name}`, operation] as const);

/** What the templates of the configuration can call, by the names that deployments know. */
const OPERATIONS: Operations = new Map([
  ...called('mobile.common.Utilities', utilities),
  ...called('mobile.common.Config', {
    getTemplateForTask,
    genActivitySummaryBtns,
    genGoodActivitySummaryBtns: genActivitySummaryBtns,
    genIssueActivitySummaryBtns: genActivitySummaryBtns,
    genGoodActivitySummarySysFields,
    genIssueActivitySummarySysFields,
  }),
  ...called('mobile.logic.Step', stepOperations),
  ...called('common.PickListUtil', {
    getPickListRecord: (name: string, code?: string | null, mode?: DisplayMode) =>
      PickListUtil.getPickListRecord(name, code, mode),
  }),
]);

/**
 * Keyed by the template text, not by its name, so two names with the same text share one function
 * and a changed text is compiled afresh.
 */
const templates = new Map<string, Template>();

/** The function that draws a row as a template text of the configuration says. */
export function templateOf(source: string): Template {
  const template = templates.get(source) ?? compileTemplate(source, OPERATIONS);
  templates.set(source, template);
  return template;
}

function configuredTemplate(name: TemplateName, defaultText: string): Template {
  // The configuration is read at each call, but a row template already given to a list stays until
  // the list is configured again.
  return templateOf(getConfigValue(name, defaultText) ?? '');
}

/** The lists whose rows show which order is the active one. */
const following = new WeakSet<List>();

function followActiveOrder(list: List): void {
  const active = findStore('CurrentOrderStateStore');
  // A list may be configured more than once, and the set keeps it from listening twice. Without
  // the store it isn't marked, so a later call can still subscribe.
  if (!active || following.has(list)) return;
  following.add(list);
  // Tied to the list, so that the store doesn't go on calling a list that has ended.
  list.keepUntilEnd(
    active.on('activeorderchange', (orderNumber) => {
      // The list's store is looked up when the event comes, since it may have changed by then. An
      // order that the list doesn't hold is passed over.
      const order = list.store?.records.find(({ data }) => data.OrderNumber === orderNumber);
      if (order) list.redraw(order);
    }),
  );
}

/** Gives a list of orders the rows and the order that the deployment wants. */
export function configureTaskList(list: List): void {
  followActiveOrder(list);
  list.rowTemplate = configuredTemplate('TaskList', '{OrderNumber}');
  const { store } = list;
  if (!store) return;
  // Only the direction of an existing grouping is set; a list without groups stays without.
  if (store.grouper) store.grouper = orderGrouper(getConfigValue('TaskListGroupDir') ?? 'ASC');
  // The order number decides between orders whose sort field is equal.
  store.sorters = [
    { property: '_taskSortField', direction: getOpValue('TaskListOrder')?.sort?.[0]?.direction },
    { property: 'OrderNumber' },
  ];
}

export function configureSwitchingOrderStepList(list: List): void {
  Logger.verbose('Configure Switching Order Step List...');
  list.rowTemplate = configuredTemplate('SwitchingOrderStepList', '{OrderNumber}');
}

/** Rows show an activity as the state of its review asks for. */
export function configureActivityList(list: List): void {
  // The template is chosen per row at each drawing, so an activity whose review state changed gets
  // the other summary when it is redrawn.
  list.rowTemplate = (activity: ActivityDetailData) => templateOfActivity(activity, text('NotConfigured'))(activity);
}

/** An order as lists show it. */
export function getTemplateForTask(order: TaskDetailData): Markup {
  // Steps and plain orders can stand in the same list, so the choice is made for each record.
  const template = isSwitchingStep(order)
    ? configuredTemplate('TaskListSwitchingOrder', '{WorkOrderNumber}')
    : configuredTemplate('TaskListOrder', '{OrderNumber}');
  return template(order);
}

/** An order as the map shows it. */
export function getTemplateForTaskMap(order: TaskDetailData): Markup {
  if (isSwitchingStep(order)) return getTemplateForSwitchingStepOnMap(order);
  return configuredTemplate('TaskListOrder', '{OrderNumber}')(order);
}

export function getTemplateForSwitchingStepOnMap(step: TaskDetailData): Markup {
  return configuredTemplate('MapSwitchingStep', '{OrderNumber}')(step);
}

export function getTemplateForSelfDispatchMap(order: { OrderNumber: string }): Markup {
  return html`${order.OrderNumber}`;
}

const { GOOD, ISSUE } = Globals.ACTIVITY_REVIEW_STATE;
const SUMMARIES: { [reviewState: string]: TemplateName } = {
  [GOOD]: 'GoodActivitySummary',
  [ISSUE]: 'IssueActivitySummary',
};

function templateOfActivity({ ReviewState }: ActivityDetailData, defaultText: string): Template {
  // Any review state besides the two in SUMMARIES, a missing one included, falls back to the
  // summary for activities not reviewed.
  return configuredTemplate(SUMMARIES[ReviewState] ?? 'NotReviewedActivitySummary', defaultText);
}

export function getTemplateForActivityMap(activity: ActivityDetailData): Markup {
  return templateOfActivity(activity, '{ActivityNumber}')(activity);
}

/** Draws an order that the crew could take. */
export function getTemplateForSelfDispatch(): Template {
  // The configuration may give one text or a list of pieces. The pieces are joined without a
  // separator: '{OrderNumber}' and ' open' become '{OrderNumber} open'.
  const summary = templateOf([getConfigValue('SelfDispatchSummary', '{OrderNumber}')].flat().join(''));
  // The buttons don't depend on the order, so they are built once and shared by the rows.
  const buttons = generateSelfDispatchButtons();
  return (order) => html`<div class="md-btn-container">${buttons}</div>
    <div class="md-emergency-status-container">${utilities.updateSelfDispatchStateIcon(order)}</div>${summary(order)}`;
}

export function generateSelfDispatchButtons(): Markup {
  // The roles become the classes md-sd-details-btn and md-sd-dispatch-btn, by which tap handlers
  // tell the buttons apart.
  const buttons = [
    rowButton({ role: 'sd-details', label: 'ButtonDetails' }),
    rowButton({ role: 'sd-dispatch', label: 'ButtonDispatch' }),
  ];
  return html`<div class="md-btn-list">${buttons}</div>`;
}
