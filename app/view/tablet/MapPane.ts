import { addMapView } from 'Mobile/view/addMapView';
import { SlideOutDetailPanel } from 'Mobile/view/SlideOutDetailPanel';
import type { MapFeature } from 'Morlan/mobile/common/workflow/stateTables';
import { Container } from 'framework/ui/Container';
import './MapPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    mappane: MapPane;
  }
}

/** The place of the map, and of details beside it. Whoever opens them says what the panel has and at which side it is. */
export class MapPane extends Container {
  feature: MapFeature = 'orders';

  constructor() {
    super({
      id: 'mappane',
      cls: 'm-panel-map',
      layout: 'hbox',
      items: [
        new SlideOutDetailPanel({ itemId: 'slideoutdetails', docked: 'right', hideExpandableToolbarOnShrink: true }),
      ],
    });
    addMapView(this, { hasPopups: true });
  }
}
