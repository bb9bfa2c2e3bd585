import { text } from 'Morlan/mobile/common/Localization';
import type { TileMap } from 'Morlan/ux/TileMap';
import './Tracker.css';

/** The button by which a map follows the device. While it does, a ring pulses around the device's position. */
export class Tracker {
  constructor(view: TileMap) {
    const button = view.addButton('tmap-tracker', 'kep-icon-ic_currentlocation', text('FollowPosition'));
    const show = () => {
      button.pressed = view.autoMapCenter;
      view.toggleCls('m-following', view.autoMapCenter);
    };
    show();
    view.on('autocenterchanged', show);
    button.on('tap', () => view.toggleAutoMapCenter());
  }
}
