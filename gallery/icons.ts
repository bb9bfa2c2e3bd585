/*
 * Draws an icon beside its name for each class that starts a line of the icon style sheet, read as
 * raw text, repeats included.
 */
import { html } from 'framework/ui/markup';
import 'resources/icons/icons.css';
import styles from 'resources/icons/icons.css?raw';
import type { Section } from './section';

export const icons: Section = {
  name: 'icons',
  title: 'Icons',
  items: () => [
    {
      xtype: 'component',
      cls: 'gallery-icons',
      data: [...styles.matchAll(/^\.([\w-]+)/gm)].map(([, name]) => name),
      template: (names: string[]) =>
        html`${names.map((name) => html`<span><i class="ui-icon ${name}"></i>${name}</span>`)}`,
    },
  ],
};
