import { Component } from 'framework/ui/Component';
import type { Item } from 'framework/ui/factory';
import { templateOf } from './templates';

/**
 * Makes an item of what the configuration says. It has the texts of templates, from which components are drawn by
 * functions, and buttons that only a style class makes open another application.
 */
export function toItem(item: Item): Item {
  if (item instanceof Component) return item;
  const { template, items, ...settings } = Object(item);
  const opensApp = settings.xtype === 'button' && [settings.cls].flat().join(' ').split(' ').includes('tov-mei');
  return {
    ...settings,
    ...(opensApp && { xtype: 'appbutton' }),
    ...(typeof template === 'string' && { template: templateOf(template) }),
    ...(items && { items: [items].flat().map(toItem) }),
  } as Item;
}
