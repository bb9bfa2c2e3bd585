/*
 * Times the phone's map with 5000 orders: showing all markers against giving as many to the
 * cluster library, and changing a single order against the 16 ms of a frame. The first run of
 * either kind prepares the stores and the map view, and later runs share them. Times reach up to a
 * forced layout of the page, without the painting.
 */
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { MapView } from 'Mobile/view/MapView';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { picturePin } from 'Morlan/ux/map/pins';
import { Root } from 'framework/ui/Root';
import { type Map as LeafletMap, MarkerClusterGroup, marker } from 'leaflet';
import regular from 'resources/images/map/marker_reg.svg';
import { downloadConfiguration } from '../configuration/sample';
import { standingAt } from '../support/standingAt';

const COUNT = 5000;
const TURNS = 10;
/** In milliseconds. */
const FRAME = 16;
/**
 * Order 0 lies exactly here, since `index && …` gives 0 for it. The others lie at least 0.004
 * degrees further north and east: order 1 is 0.03319 north and 0.09858 east of it.
 */
const CENTRE = { latitude: 54.4975, longitude: -2.5905 };

/** A town of orders, the first of them in its middle and alone. */
const rows = Array.from({ length: COUNT }, (_, index) => ({
  OrderNumber: String(index),
  PositionLatitude: CENTRE.latitude + (index && 0.004 + ((index * 7919) % COUNT) / 1e5),
  PositionLongitude: CENTRE.longitude + (index && 0.004 + ((index * 104_729) % COUNT) / 5e4),
}));

/**
 * Counts on across runs. A run makes 15 changes, so the first ends with number 14, which is even,
 * and the next begins with 15, which is odd. Starting at 0 again would set the value that is
 * already there, and the marker would stay as it was.
 */
let changes = 0;
let preparation: Promise<MapView> | undefined;

/** The phone's map, with all orders on it. */
async function prepare(): Promise<MapView> {
  createStores();
  getStore('ConfigStore').add(await downloadConfiguration());
  loadConfigs();
  getStore('TaskDetailStore').add(rows);
  const view = new Root().add(new MapView(standingAt(CENTRE), { hasPopups: false }));
  await new Promise((done) => view.on('maprender', done));
  return view;
}

function time(work: () => unknown): number {
  const start = performance.now();
  work();
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

function drawByHand(map: LeafletMap): MarkerClusterGroup {
  const icon = picturePin(regular, regular).plain;
  const markers = rows.map(({ OrderNumber, PositionLatitude, PositionLongitude }) =>
    marker([PositionLatitude, PositionLongitude], { icon, title: OrderNumber, alt: OrderNumber }),
  );
  return new MarkerClusterGroup({ animate: false }).addTo(map).addLayers(markers);
}

/** The two take turns, and share what the browser needs to clear up after both. Gives the sums. */
async function showOrders() {
  preparation ??= prepare();
  const view = await preparation;
  let ours = 0;
  let plain = 0;
  for (let turn = 0; turn < TURNS; turn++) {
    // Each side is timed while the markers of the other are off the map.
    view.hideAllMarkers();
    let group!: MarkerClusterGroup;
    plain += time(() => {
      group = drawByHand(view.map!);
    });
    group.remove();
    ours += time(() => view.showAllMarkers('current-tasks'));
  }
  return { ours, plain };
}

/** The script, style and layout that bring a change of an order onto the map, against what a frame has for it. */
async function changeOrder(change: (order: { set(values: Partial<TaskDetailData>): void }, isOdd: boolean) => void) {
  preparation ??= prepare();
  await preparation;
  const order = getStore('TaskDetailStore').records.find(({ id }) => id === '0')!;
  // Looked up anew each time, so it also holds if the marker's element is replaced. The markup
  // includes the style, where Leaflet keeps the position, so a move shows in it as well as a new
  // icon.
  const picture = () => document.querySelector<HTMLElement>('[title="0"]')!.outerHTML;
  const times = Array.from({ length: 15 }, () => {
    const before = picture();
    const duration = time(() => change(order, changes++ % 2 === 1));
    if (picture() === before) throw new Error('The marker still shows the order as it was.');
    return duration;
  });
  // The eighth of 15 sorted times is the median, so a few slow changes don't decide the result.
  return { ours: times.sort((a, b) => a - b)[7]!, plain: FRAME };
}

export const mapBenchmarks = [
  { name: `${COUNT} orders on the phone's map, against one call of the cluster library`, limit: 1.5, run: showOrders },
  {
    name: 'one of them changed in view',
    limit: 1,
    run: () => changeOrder((order, isOdd) => order.set({ IsEmergency: !isOdd })),
  },
  {
    name: 'one of them moved in view',
    limit: 1,
    run: () => changeOrder((order, isOdd) => order.set({ PositionLatitude: CENTRE.latitude + (isOdd ? 0 : 0.0005) })),
  },
];
