import { addMapView } from 'Mobile/view/addMapView';
import type { MapFeature } from 'Morlan/mobile/common/workflow/stateTables';
import { Container } from 'framework/ui/Container';

declare module 'framework/ui/ids' {
  interface Ids {
    mappane: MapPane;
  }
}

/** The place of the map. */
export class MapPane extends Container {
  feature: MapFeature = 'orders';

  constructor() {
    super({ id: 'mappane', cls: 'm-panel-map', layout: 'hbox' });
    addMapView(this, { hasPopups: true });
  }
}
