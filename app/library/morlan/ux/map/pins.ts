import { html } from 'framework/ui/markup';
import { type DivIcon, divIcon, type Icon, icon, type PointTuple } from 'leaflet';

/** How a marker looks, and how while it is selected. Markers that look alike share one. */
export interface Pin {
  plain: Icon | DivIcon;
  selected: Icon | DivIcon;
}

/** A dot with room for a finger around it, and a pin whose tip stands on the place. */
export const picturePin = (plain: string, selected: string): Pin => ({
  plain: icon({ iconUrl: plain, iconSize: [44, 44], iconAnchor: [22, 22] }),
  selected: icon({
    iconUrl: selected,
    iconSize: [44, 56],
    iconAnchor: [22, 54],
    popupAnchor: [0, -52],
    className: 'm-selected',
  }),
});

const drawn = new Map<string, Pin>();

/** A pin that a style class draws. */
export function stylePin(iconCls: string): Pin {
  const present = drawn.get(iconCls);
  if (present) return present;
  const draw = (side: number, cls: string) => {
    const [iconSize, iconAnchor, popupAnchor]: PointTuple[] = [
      [side, side],
      [side / 2, side],
      [0, -side],
    ];
    const content = html`<div class="ui-icon ${iconCls}"></div>`.source;
    return divIcon({ className: cls, html: content, iconSize, iconAnchor, popupAnchor });
  };
  const pin = { plain: draw(44, 'm-map-pin'), selected: draw(52, 'm-map-pin m-selected') };
  drawn.set(iconCls, pin);
  return pin;
}
