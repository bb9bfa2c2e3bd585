import type { ActivityDetailData } from 'Mobile/model/TaskDetailModel';
import type { SlideOutDetailPanel } from 'Mobile/view/SlideOutDetailPanel';
import { text } from 'Morlan/mobile/common/Localization';
import { type ActivityButton, buttonsOf, hasToWait } from 'Morlan/mobile/logic/review/buttons';
import { ACTIVITY_BUTTON_LABELS } from 'Morlan/ux/configured/activitySummary';
import type { Button } from 'framework/ui/Button';
import type { ItemConfig } from 'framework/ui/factory';

declare module 'framework/ui/ids' {
  interface Ids {
    btngoodactivity: Button;
    btnissueactivity: Button;
    btneditnotes: Button;
    btnforms: Button;
  }
}

/** The buttons over the details of an activity, by what they do. */
export const ACTIVITY_BUTTON_IDS = {
  good: 'btngoodactivity',
  issue: 'btnissueactivity',
  edit: 'btneditnotes',
  forms: 'btnforms',
} as const satisfies Record<ActivityButton, string>;

const BUTTONS = Object.entries(ACTIVITY_BUTTON_IDS) as [ActivityButton, (typeof ACTIVITY_BUTTON_IDS)[ActivityButton]][];

export const activityButtons = (): ItemConfig[] =>
  BUTTONS.map(([role, itemId]) => ({
    xtype: 'button',
    itemId,
    docked: 'right',
    iconCls: `md-${role}-icon`,
    label: text(ACTIVITY_BUTTON_LABELS[role]),
  }));

/** Offers what can be done with the activity now. */
export function showActivityButtons({ toolbar }: SlideOutDetailPanel, activity: ActivityDetailData): void {
  const shown = buttonsOf(activity);
  for (const [role, itemId] of BUTTONS) {
    Object.assign(toolbar.down(`#${itemId}`)!, { hidden: !shown.includes(role), disabled: hasToWait(activity) });
  }
}
