/*
 * Starts the gallery: a root with one card pane, a docked bar with a button for each section, and
 * a page for the section that the address names. A tap only changes the hash; the hashchange
 * listener then calls open, so links and the browser's history take the same way. Pages are made
 * when first opened and found again by their id.
 */
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import { Root } from 'framework/ui/Root';
import { findById } from 'framework/ui/registry';
import { bars } from './bars';
import { buttons } from './buttons';
import { carousel } from './carousel';
import { charts } from './charts';
import { errors } from './errors';
import { fields } from './fields';
import { frame } from './frame';
import { groups } from './groups';
import { icons } from './icons';
import { inputs } from './inputs';
import { lists } from './lists';
import { overlays } from './overlays';
import { picklists } from './picklists';
import { scaleText } from './scaleText';
import type { Section } from './section';
import './gallery.css';

/**
 * The order here is that of the buttons, and the first section is the fallback for an unknown
 * name. Names have to be unique, since the ids of pages and buttons are made from them.
 */
const SECTIONS: Section[] = [
  buttons,
  fields,
  errors,
  inputs,
  picklists,
  groups,
  overlays,
  lists,
  bars,
  carousel,
  charts,
  icons,
  frame,
];

const root = new Root();
const pane = root.add({
  xtype: 'container',
  layout: 'card',
  items: [
    {
      xtype: 'container',
      docked: 'top',
      cls: 'gallery-sections',
      items: [
        { xtype: 'button', id: 'double-text', text: 'Double the text', ui: 'plain' },
        ...SECTIONS.map(
          ({ name, title }) => ({ xtype: 'button', id: `show-${name}`, text: title, ui: 'plain' }) as const,
        ),
      ],
    },
  ],
});

function open(name: string): void {
  const section = SECTIONS.find((one) => one.name === name) ?? SECTIONS[0]!;
  const shown = findById(`page-${section.name}`);
  // A page found in the registry is shown again as it was left. Calling items again would make a
  // second set of components with the same ids.
  pane.activeItem =
    shown ??
    new Container({ id: `page-${section.name}`, cls: 'gallery-page', scrollable: 'vertical', items: section.items() });
  for (const { name: other } of SECTIONS) {
    findById(`show-${other}`)!.element.ariaCurrent = other === section.name ? 'page' : null;
  }
}

const double = findById('double-text') as Button;
double.on('tap', () => {
  double.pressed = !double.pressed;
  // The factors apply to the present size, so they have to cancel out: 100% becomes 200%, and half
  // of that is 100% again.
  scaleText(double.pressed ? 2 : 0.5);
});
for (const { name } of SECTIONS) {
  findById(`show-${name}`)!.on('tap', () => {
    location.hash = name;
  });
}
addEventListener('hashchange', () => open(location.hash.slice(1)));
// Loading a page fires no hashchange, so the first section has to be opened here.
open(location.hash.slice(1));
