/*
 * Makes the buttons for the toolbar of the activity details and later fits them to the activity
 * that shows. `activityButtons` builds their configs from roles, and `showActivityButtons` finds
 * the same buttons again by item id. The table of ids links the two, so a new role needs its entry
 * there.
 */
import type { ActivityDetailData } from 'Mobile/model/TaskDetailModel';
import type { SlideOutDetailPanel } from 'Mobile/view/SlideOutDetailPanel';
import { text } from 'Morlan/mobile/common/Localization';
import { type ActivityButton, buttonsOf, isOff } from 'Morlan/mobile/logic/review/buttons';
import { ACTIVITY_BUTTON_LABELS, activityButtonLook } from 'Morlan/ux/configured/activitySummary';
import type { Button } from 'framework/ui/Button';
import type { ItemConfig } from 'framework/ui/factory';

declare module 'framework/ui/ids' {
  interface Ids {
    btnlocateactivity: Button;
    btnactivityattachment: Button;
    btngoodactivity: Button;
    btnissueactivity: Button;
    btneditnotes: Button;
    btnforms: Button;
  }
}

/** The buttons over the details of an activity, by what they do. */
export const ACTIVITY_BUTTON_IDS = {
  locate: 'btnlocateactivity',
  attachment: 'btnactivityattachment',
  good: 'btngoodactivity',
  issue: 'btnissueactivity',
  edit: 'btneditnotes',
  forms: 'btnforms',
} as const satisfies { [role in ActivityButton]?: string };

export type DetailsButton = keyof typeof ACTIVITY_BUTTON_IDS;

export const DETAILS_BUTTONS = Object.keys(ACTIVITY_BUTTON_IDS) as DetailsButton[];

/**
 * The role `locate` gives the item id `btnlocateactivity` and the icon class `md-locate-icon`.
 */
export const activityButtons = (roles = DETAILS_BUTTONS): ItemConfig[] =>
  roles.map((role) => ({
    xtype: 'button',
    itemId: ACTIVITY_BUTTON_IDS[role],
    docked: 'right',
    iconCls: `md-${role}-icon`,
    label: text(ACTIVITY_BUTTON_LABELS[role]),
  }));

/** Offers what can be done with the activity now. */
export function showActivityButtons({ toolbar }: SlideOutDetailPanel, activity: ActivityDetailData): void {
  const shown = buttonsOf(activity);
  for (const role of DETAILS_BUTTONS) {
    // A toolbar that was made with fewer roles lacks some of the buttons, and those are passed
    // over.
    const button = toolbar.down(`#${ACTIVITY_BUTTON_IDS[role]}`);
    // The plain icon is set anew each time, so one that the look gave for the previous activity
    // doesn't stay.
    const state = { hidden: !shown.includes(role), disabled: isOff(role, activity), iconCls: `md-${role}-icon` };
    // The look is assigned last, so what it sets wins over `state`.
    if (button) Object.assign(button, state, activityButtonLook(role, activity));
  }
}
