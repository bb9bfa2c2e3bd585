/*
 * Builds the HTML templates for lists of orders, steps and activities, and names them as
 * configuration elements. Two kinds of placeholder meet here: those with a dollar sign are
 * resolved when the module loads, the others stay in the text for clients to fill from each
 * record. The activity summaries share one builder and differ only in the extra fields and buttons
 * they hand to it.
 */
import type { ConfigElement } from './element.ts';
import { row } from './markup.ts';

/** Rows and summaries. Clients put the value of a field for `{Field}`, and a result for `{[Operation(argument)]}`. */

const order = `
<div class="m-order">
  <div class="{[Morlan.mobile.common.Utilities.getItemReadClass(values.OrderNumber)]}"></div>
  <div class="m-order-text">{[Morlan.mobile.common.Config.getTemplateForTask(values)]}</div>
  <div class="m-order-state">{[Morlan.mobile.common.Utilities.updateStateIcon(values)]}</div>
</div>`;

/**
 * The same three lines as openOrder, below a div whose class is computed from the record. A change
 * to those lines has to be made in both templates if they are to stay alike.
 */
const ordinaryOrder = `
<div class="{[Morlan.mobile.common.Utilities.setListItemIndicator(values)]}"></div>
<div class="m-order-what">{JobDescription}</div>
<div class="m-order-where"><span>{AddressLine1}</span> <span>{AddressLine2}</span></div>
<div class="m-order-when"><b>{OrderNumber}</b> <span class="m-due">by <span>{LatestOnSiteAt}</span></span></div>`;

const openOrder = `
<div class="m-order-what">{JobDescription}</div>
<div class="m-order-where"><span>{AddressLine1}</span> <span>{AddressLine2}</span></div>
<div class="m-order-when"><b>{OrderNumber}</b> <span class="m-due">by <span>{LatestOnSiteAt}</span></span></div>`;

/**
 * Shows WorkOrderNumber where ordinary rows show OrderNumber, because the steps of one switching
 * order are separate orders that share this number.
 */
const switchingOrder = `
<div class="{[Morlan.mobile.common.Utilities.setListItemSwitchingOrderIndicator(values)]}"></div>
<div class="m-order-what">Switching: {SwitchingReason}</div>
<div class="m-order-where"><span>{Feeder}</span> <span>{AddressLine2}</span></div>
<div class="m-order-when"><b>{WorkOrderNumber}</b> <span class="m-due">by <span>{LatestOnSiteAt}</span></span></div>`;

/**
 * Inside the square brackets a field is reached through values, as in
 * values.CurrentAssignedMobileUserId, while a plain placeholder such as StepAction takes the bare
 * name.
 */
const step = `
<div class="m-step {[Morlan.mobile.common.Utilities.updateStepDivClassValue(values)]}">
  <div class="m-step-head">
    {[Morlan.mobile.logic.Step.insertStarForCurrentUser(values.CurrentAssignedMobileUserId)]}
    <b>{stepSequenceNumber}</b> {StepAction}
  </div>
  <div>{StepDevice}</div>
  <div>{[Morlan.mobile.common.Utilities.getAssignedOrPreviousAssignedMobileUserId(values)]} {CompletedAt}</div>
</div>`;

/**
 * Gives the step's own OrderNumber, which tells steps of the same switching order apart.
 */
const stepOnMap = `
<div class="m-order-what">{stepSequenceNumber} {StepAction}</div>
<div class="m-order-where">{StepDevice}</div>
<div class="m-order-when"><b>{OrderNumber}</b></div>`;

/** Fields of one kind of activity only are empty for the others, and an empty row doesn't show. */
const activityFields = [
  row('Pole', '{PoleNumber}'),
  row('Transformer', '{TransformerNumber}'),
  row('Rating (kVA)', '{TransformerRating}'),
  row('Place', '{TransformerPlace}'),
  row('Last inspected', '{LastInspectedAt}'),
].join('');

/**
 * The extra fields follow the shared ones inside the same div, and the buttons come after it. An
 * empty string for the fields leaves just the shared rows.
 */
const activity = (fields: string, buttons: string) => `
<div class="m-activity">
  <div class="m-activity-fields">${activityFields}${fields}</div>
  ${buttons}
</div>`;

/** The first entry is what groups and sorts the list. */
const sort = [{ type: 'date', mapping: 'Order.OrderData.BusinessRuleData.EarliestOnSiteAt', direction: 'ASC' }];

/**
 * TaskListOrder sorts by EarliestOnSiteAt, but the rows show LatestOnSiteAt, so the times on
 * screen needn't ascend: an order from 8 to 17 stands above one from 9 to 10. TaskListGroupDir
 * gives the direction of the groups separately from that of the sort, and both are ascending here.
 */
export const lists: ConfigElement[] = [
  { obj: 'TaskList', value: order },
  { obj: 'TaskListOrder', op: { sort }, value: ordinaryOrder },
  { obj: 'TaskListGroupDir', value: 'ASC' },
  { obj: 'TaskListSwitchingOrder', value: switchingOrder },
  { obj: 'SelfDispatchSummary', value: openOrder },
  { obj: 'SwitchingOrderStepList', value: step },
  { obj: 'MapSwitchingStep', value: stepOnMap },
  {
    obj: 'NotReviewedActivitySummary',
    value: activity('', '{[Morlan.mobile.common.Config.genActivitySummaryBtns(values)]}'),
  },
  {
    obj: 'GoodActivitySummary',
    value: activity(
      '{[Morlan.mobile.common.Config.genGoodActivitySummarySysFields(values)]}',
      '{[Morlan.mobile.common.Config.genGoodActivitySummaryBtns(values)]}',
    ),
  },
  {
    obj: 'IssueActivitySummary',
    value: activity(
      '{[Morlan.mobile.common.Config.genIssueActivitySummarySysFields(values)]}',
      '{[Morlan.mobile.common.Config.genIssueActivitySummaryBtns(values)]}',
    ),
  },
];
