import type { Item } from 'framework/ui/factory';

/** One page of the gallery. Its name is its address: `gallery.html#buttons`. */
export interface Section {
  name: string;
  title: string;
  /** Made when the page is first opened. */
  items: () => Item[];
}
