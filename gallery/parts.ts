/*
 * Makes a button with its tap handler already attached, and the configuration of a container
 * around given items.
 */
import { Button } from 'framework/ui/Button';
import type { Item, ItemConfig } from 'framework/ui/factory';

export function button(text: string, onTap: () => void): Button {
  const made = new Button({ text });
  made.on('tap', onTap);
  return made;
}

export const row = (...items: Item[]): ItemConfig => ({ xtype: 'container', cls: 'gallery-row', items });
