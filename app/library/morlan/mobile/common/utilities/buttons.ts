import type { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { SegmentedButton } from 'framework/ui/SegmentedButton';

/** Makes buttons that are on the screen as wide as the widest of them. */
export function resizeBtnsToEqual(buttons: readonly Button[]): void {
  const widest = Math.max(...buttons.map((button) => button.element.getBoundingClientRect().width));
  if (buttons.length < 2 || !widest) return;
  for (const button of buttons) button.width = widest;
}

/** The place of the button in the group; -1 when it isn't there. */
export function getSegmentedButtonItemIndex(group: SegmentedButton, button: Component): number {
  return group.items.indexOf(button);
}
