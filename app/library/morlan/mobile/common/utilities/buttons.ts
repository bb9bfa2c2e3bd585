import type { Component } from 'framework/ui/Component';
import type { SegmentedButton } from 'framework/ui/SegmentedButton';

/** The place of the button in the group; -1 when it isn't there. */
export function getSegmentedButtonItemIndex(group: SegmentedButton, button: Component): number {
  return group.items.indexOf(button);
}
