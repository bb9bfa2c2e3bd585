import { elementsOf } from 'framework/data/fields';
import { Button } from 'framework/ui/Button';
import type { FormPanel } from 'framework/ui/FormPanel';
import { componentOf } from 'framework/ui/registry';
import './itemCounts.css';

/** Has each button that leads to a group say how many items that has. */
export function showItemCounts({ element, record }: FormPanel): void {
  for (const button of Array.from(element.querySelectorAll('.ui-button.md-rg'), componentOf)) {
    if (button instanceof Button) button.badgeText = elementsOf(record?.get(button.name!)).length;
  }
}
