/*
 * Shows a carousel of four pages that differ in how they scroll, and below it one picture in three
 * fits.
 */
import type { Item } from 'framework/ui/factory';
import { row } from './parts';
import type { Section } from './section';

/**
 * The encoding is needed because the colours contain #, which would otherwise end the data and
 * begin a fragment of the address.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200"><rect width="300" height="200" fill="#0b3a53"/><circle cx="150" cy="100" r="80" fill="#ffb703"/></svg>',
)}`;

const form = (page: number): Item => ({
  xtype: 'container',
  scrollable: 'vertical',
  padding: 8,
  items: Array.from({ length: 12 }, (_, row) => ({
    xtype: 'textfield',
    label: `Page ${page}, line ${row + 1}`,
    value: 'Text',
  })),
});

/**
 * The id has to stay unique among living components: the registry logs a warning for a second one
 * and then finds the newer. In the last row, a 300 by 200 picture meets boxes of 100 by 140. By
 * the CSS meaning of these fits, contain and scale-down both give about 100 by 67, while cover
 * gives 210 by 140, cut at the sides.
 */
export const carousel: Section = {
  name: 'carousel',
  title: 'Carousel',
  items: () => [
    {
      xtype: 'carousel',
      id: 'pages',
      height: 420,
      items: [
        form(1),
        {
          xtype: 'container',
          padding: 8,
          items: [
            { xtype: 'label', text: 'A long note scrolls by itself, and so does what is wider than the page.' },
            { xtype: 'textareafield', label: 'Note', value: 'The gate is locked.\n'.repeat(30), height: 160 },
            {
              xtype: 'container',
              layout: 'hbox',
              scrollable: 'horizontal',
              items: Array.from({ length: 12 }, (_, cell) => ({ xtype: 'button', text: `Phase ${cell + 1}` })),
            },
          ],
        },
        form(3),
        { xtype: 'image', src: PICTURE, fit: 'scale-down', label: 'A lamp', width: '100%', height: '100%' },
      ],
    },
    row(
      ...(['contain', 'cover', 'scale-down'] as const).map(
        (fit): Item => ({ xtype: 'image', src: PICTURE, fit, width: 100, height: 140 }),
      ),
    ),
  ],
};
