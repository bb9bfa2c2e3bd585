import { Container } from 'framework/ui/Container';
import type { Label } from 'framework/ui/Label';
import { keepPlaced } from 'framework/ui/layers';
import { componentOf } from 'framework/ui/registry';
import { placeOf } from 'framework/ui/taps';
import './NotificationPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    notificationpane: NotificationPane;
    notificationtext: Label;
  }
}

/**
 * A line of news that lies for a moment over the top of the screen, below the bar that the screen marks with the class
 * `m-top-bar`. Screen readers read it out when it shows.
 */
export class NotificationPane extends Container {
  constructor() {
    super({
      id: 'notificationpane',
      cls: 'm-notificationbar',
      layer: 'banner',
      layout: 'hbox',
      align: 'center',
      hidden: true,
      items: [
        { xtype: 'component', cls: 'ui-icon banner-icon-circle_info' },
        { xtype: 'label', id: 'notificationtext', cls: 'm-notificationlabel', text: 'NOT_SET', flex: 1 },
      ],
    });
    this.element.role = 'alert';
    keepPlaced(this, () => this.#standBelowBar());
  }

  /** Does something lie over it, or take all taps? */
  get isCovered(): boolean {
    const { left, top, width, height } = this.element.getBoundingClientRect();
    const there = document.elementFromPoint(left + width / 2, top + height / 2);
    return !!there && !this.element.contains(there);
  }

  /** A screen that still slides in counts as if it had come to rest. */
  #standBelowBar(): void {
    const bars = [...document.querySelectorAll<HTMLElement>('.m-top-bar')];
    const bar = bars.findLast((one) => componentOf(one)?.isVisible);
    const place = bar && placeOf(bar);
    const { style } = this.element;
    style.setProperty('--bar-bottom', place ? `${place.bottom}px` : '');
    style.setProperty('--bar-left', place ? `${place.left}px` : '');
  }
}
