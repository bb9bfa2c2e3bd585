import { Container } from 'framework/ui/Container';
import type { Label } from 'framework/ui/Label';
import './NotificationPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    notificationpane: NotificationPane;
    notificationtext: Label;
  }
}

/** A line of news that lies over the top of the screen for a moment. Screen readers read it out when it shows. */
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
  }
}
