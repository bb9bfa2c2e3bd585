import { text } from 'Morlan/mobile/common/Localization';
import { html } from 'framework/ui/markup';
import { Control, type Map as LeafletMap } from 'leaflet';
import type { MapLayers } from './makeLayers';
import './layersControl.css';

/** Puts the library's control, by which the crew chooses layers, in front of the map's buttons, as one of them. */
export function addLayersControl(map: LeafletMap, { bases, overlays }: MapLayers, buttons: HTMLElement): void {
  if (Object.keys({ ...bases, ...overlays }).length < 2) return;
  const control = new Control.Layers(bases, overlays).addTo(map).getContainer()!;
  const toggle = control.querySelector('a')!;
  toggle.classList.add('ui-button', 'ui-button-usual', 'm-map-button');
  toggle.title = text('MapLayers');
  toggle.innerHTML = html`<span class="ui-icon m-icon-layers"></span>`.source;
  buttons.prepend(control);
  // A pen that hovers over it is on its way to somewhere else, and a finger would hit the layers that open under it.
  if (!navigator.maxTouchPoints) return;
  for (const type of ['mouseover', 'mouseout']) {
    buttons.addEventListener(type, (event) => event.stopPropagation(), { capture: true });
  }
}
