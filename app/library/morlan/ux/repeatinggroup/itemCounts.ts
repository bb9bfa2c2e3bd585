import { Button } from 'framework/ui/Button';
import type { FormPanel } from 'framework/ui/FormPanel';
import { componentOf } from 'framework/ui/registry';
import './itemCounts.css';

/** A server sends the only item of a group without a list around it. */
export const itemsOf = (group: unknown): readonly object[] => [group || []].flat() as object[];

/** Has each button that leads to a group say how many items that has. */
export function showItemCounts({ element, record }: FormPanel): void {
  for (const button of Array.from(element.querySelectorAll('.ui-button.md-rg'), componentOf)) {
    if (button instanceof Button) button.badgeText = itemsOf(record?.get(button.name!)).length;
  }
}
