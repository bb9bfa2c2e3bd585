/*
 * Holds one toggle for each review state and tells whether activities in that state are to be
 * shown. The button given to the constructor opens and closes the panel. The toggles themselves
 * are the only place where the choice is kept: `shows` reads them, while `showAlso` and `reset`
 * write them.
 */
import { ACTIVITY_REVIEW_STATE, type ActivityReviewState } from 'Mobile/model/ActivityStateModel';
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import { Panel } from 'framework/ui/Panel';
import type { ToggleField } from 'framework/ui/ToggleField';

declare module 'framework/ui/ids' {
  interface Ids {
    mapfiltercontainer: MapActivityFilter;
    tgltodofilter: ToggleField;
    tglcheckedfilter: ToggleField;
    tglflaggedfilter: ToggleField;
  }
}

/**
 * `satisfies` makes the compiler reject this table if a review state has no toggle, so `#toggle`
 * finds an entry for each one.
 */
const TOGGLES = {
  [ACTIVITY_REVIEW_STATE.PENDING]: { itemId: 'tgltodofilter', label: 'ButtonNotYetReviewed' },
  [ACTIVITY_REVIEW_STATE.GOOD]: { itemId: 'tglcheckedfilter', label: 'ButtonReviewedGood' },
  [ACTIVITY_REVIEW_STATE.ISSUE]: { itemId: 'tglflaggedfilter', label: 'ButtonReviewedIssue' },
} as const satisfies Record<ActivityReviewState, object>;

/** Chooses by the state of their review which activities the map shows. It opens beside its button. */
export class MapActivityFilter extends Panel {
  constructor(button: Button) {
    super({
      id: 'mapfiltercontainer',
      layer: 'panel',
      width: 260,
      padding: 16,
      items: [
        {
          xtype: 'fieldset',
          title: text('ShowActivities'),
          items: Object.values(TOGGLES).map(({ itemId, label }) => ({
            xtype: 'togglefield',
            itemId,
            label: text(label),
            value: true,
          })),
        },
      ],
    });
    this.element.ariaLabel = text('ShowActivities');
    button.on('tap', () => {
      if (this.hidden) this.showBeside(button, 'top right', 'top left');
      else this.hide();
    });
    // The button follows the panel's visibility and not its own taps, so it is also released when
    // something else hides the panel.
    this.on('hiddenchange', (_, isHidden) => {
      button.pressed = !isHidden;
    });
  }

  shows(state: ActivityReviewState): boolean {
    return this.#toggle(state).value;
  }

  /**
   * Only ever switches a toggle on, and leaves the other states as they were chosen.
   */
  showAlso(state: ActivityReviewState): void {
    this.#toggle(state).value = true;
  }

  /** Shows all activities again. On maintenance, one with an issue is one that is done, and none is good. */
  reset(isInspection: boolean): void {
    // This includes the toggle that is hidden next. On maintenance `shows` therefore still answers
    // true for the good state, though the user has no toggle to change that.
    for (const { itemId } of Object.values(TOGGLES)) this.down(`#${itemId}`)!.value = true;
    this.#toggle(ACTIVITY_REVIEW_STATE.GOOD).hidden = !isInspection;
    // The label is set on both paths, since the same panel may serve an inspection after
    // maintenance and has to get its first wording back.
    this.#toggle(ACTIVITY_REVIEW_STATE.ISSUE).label = text(isInspection ? 'ButtonReviewedIssue' : 'Completed');
  }

  #toggle(state: ActivityReviewState): ToggleField {
    return this.down(`#${TOGGLES[state].itemId}`)!;
  }
}
