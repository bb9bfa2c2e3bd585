import type { MapFeature } from 'Morlan/mobile/common/workflow/stateTables';
import { Container } from 'framework/ui/Container';
import { emptyCard } from './emptyCard';

declare module 'framework/ui/ids' {
  interface Ids {
    mappane: MapPane;
  }
}

/** The place of the map. */
export class MapPane extends Container {
  feature: MapFeature = 'orders';

  constructor() {
    super(emptyCard('mappane', 'globe'));
  }
}
