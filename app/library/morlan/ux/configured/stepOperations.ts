/* What the templates of the server's configuration call of switching orders, by these very names. */

import { isStepOf } from 'Mobile/model/TaskDetailModel';
import { findStore } from 'Mobile/store/getStore';
import { isCurrentUser } from 'Morlan/mobile/logic/login/session';
import { html, type Markup } from 'framework/ui/markup';

/** How many steps of the switching order are the crew's and still to be done. */
export function getStepCount({ WorkOrderNumber }: { WorkOrderNumber: string | null }): number {
  const orders = findStore('TaskDetailStore')?.records ?? [];
  return orders.filter(({ data }) => isStepOf(data, WorkOrderNumber)).length;
}

/** Marks the crew's own steps. */
export function insertStarForCurrentUser(userId: string | null): Markup {
  return isCurrentUser(userId) ? html`<span class="assignedStepMarker">&#9733; </span>` : html``;
}
