/*
 * Lays out a list of activities beside a panel with the details of one, under a header label
 * docked at the top. It only builds these parts and puts the activity buttons into the panel's
 * toolbar. Nothing here fills the header or the list; other code reaches them by the ids declared
 * below.
 */
import type { ActivityDetailData } from 'Mobile/model/TaskDetailModel';
import { SlideOutDetailPanel } from 'Mobile/view/SlideOutDetailPanel';
import { text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';
import type { Label } from 'framework/ui/Label';
import type { List } from 'framework/ui/List';
import { activityButtons } from './activityButtons';
import './ActivitiesContainer.css';

declare module 'framework/ui/ids' {
  interface Ids {
    activitiescontainer: ActivitiesContainer;
    activitylistheader: Label;
    activitylist: List<ActivityDetailData>;
    slideoutdetails: SlideOutDetailPanel;
  }
}

/** The activities of an order in one state of their review, and the details of the selected one. */
export class ActivitiesContainer extends Container {
  constructor() {
    // Made before `super`, because it goes into `items` as a finished instance and `this` can't be
    // used until `super` has returned.
    const details = new SlideOutDetailPanel({
      id: 'slideoutdetails',
      title: text('ActivityDetailBarTitle'),
      expandedIconCls: 'kep-icon-chevron-right',
      shrunkIconCls: 'kep-icon-chevron-left',
    });
    details.toolbar.add(...activityButtons());
    super({
      id: 'activitiescontainer',
      cls: 'm-activities',
      layout: 'hbox',
      items: [
        { xtype: 'label', id: 'activitylistheader', cls: 'm-activities-header', docked: 'top' },
        { xtype: 'list', id: 'activitylist', flex: 1 },
        details,
      ],
    });
  }
}
