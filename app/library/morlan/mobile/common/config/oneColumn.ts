import { app } from 'Mobile/app';

/** A component as the configuration describes it. */
interface ConfiguredItem {
  xtype?: string;
  docked?: string;
  width?: unknown;
  items?: ConfiguredItem[] | null;
}

/** A phone has no room for two columns side by side. To be called before a new configuration is stored. */
export function processConfigJSON(elements: readonly { value?: any }[]): void {
  if (app.profile?.name !== 'Phone') return;
  for (const { value } of elements) {
    const { formPanel, repeatingGroup } = value ?? {};
    const groups = Array.isArray(repeatingGroup) ? repeatingGroup.map(({ detail }) => detail) : [];
    for (const items of [formPanel, formPanel?.items, ...groups]) removeTwoColumnConfig(items);
  }
}

/** Merges every two columns into one, at any depth. Anything but a list stays as it is. */
export function removeTwoColumnConfig(items: ConfiguredItem[] | null | undefined): void {
  if (!Array.isArray(items)) return;
  // Inner columns first: afterwards fields of the other column stand between them.
  for (const item of items) removeTwoColumnConfig(item.items);
  for (const [place, item] of items.entries()) {
    const next = items[place + 1];
    if (!isColumn(item, 'left') || !isColumn(next, 'right')) continue;
    mergeFields(item, next!);
    delete item.docked;
    delete item.width;
    items.splice(place + 1, 1);
    removeTwoColumnConfig(item.items);
  }
}

/** Merges the items by turns: the first of each, then the second of each, and so on. */
export function mergeFields(destination: ConfiguredItem, origin: ConfiguredItem): void {
  const left = destination.items ?? [];
  const right = origin.items ?? [];
  if (!right.length) return;
  const rows = Array.from({ length: Math.max(left.length, right.length) }, (_, row) => row);
  destination.items = rows.flatMap((row) => [...left.slice(row, row + 1), ...right.slice(row, row + 1)]);
}

const isColumn = (item: ConfiguredItem | undefined, side: string) => item?.xtype === 'fieldset' && item.docked === side;
