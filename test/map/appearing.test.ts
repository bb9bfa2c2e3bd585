/*
 * Checks when the map comes into being, what it centres on first, and when the crew is told that
 * its position is refused. Each test gets a view and a device whose position or failure it sets by
 * hand, and decides itself when the view is shown or hidden. What matters is the order of these
 * steps: a position, an order or a failure can come before the view shows, while it is visible, or
 * while it is hidden.
 */
import { paintedFrame } from 'framework/ui/frames';
import type { PositionFailure } from 'platform/Location';
import { expect, test } from 'vitest';
import { bring, markers, type Position, place, startMap } from './support';

const LONDON: Position = [51.5, -0.12];

test('the map waits for something to show, and the first position centres it', async () => {
  const { view, device, distanceTo, show } = await startMap();
  device.moveTo(place());
  // A position alone creates no map; the view has to be shown too.
  expect(view.map).toBeUndefined();
  show();
  await expect.poll(() => view.isReady).toBe(true);
  expect(distanceTo(place())).toBeLessThan(5);
  expect(view.map!.getZoom()).toBe(17);

  device.moveTo(place(300));
  await expect.poll(() => distanceTo(place(300))).toBeLessThan(5);
});

test('without a position the map shows all orders, until one comes', async () => {
  const { view, device, distanceTo, show } = await startMap();
  show();
  await new Promise((done) => view.once('painted', done));
  // Painted, but there is neither a position nor an order to put on a map yet.
  expect(view.map).toBeUndefined();
  bring({ 1: place(0, -2000) });
  // No polling here: the first order creates the map at once.
  expect(view.isReady).toBe(true);
  bring({ 2: place(0, 2000) });
  expect(markers()).toEqual(['1', '2']);
  // Showing the orders has not used up the first position, which may still centre the map below.
  expect(view.autoMapCenter).toBe(true);

  device.moveTo(LONDON);
  expect(distanceTo(LONDON)).toBeLessThan(5);
  expect(view.map!.getZoom()).toBe(17);
});

test.each(['unavailable', 'timeout', 'denied'] satisfies PositionFailure['kind'][])(
  'with neither a position nor an order the map comes with an error: %s',
  async (kind) => {
    const { view, device, show } = await startMap();
    show();
    await new Promise((done) => view.once('painted', done));
    device.fail(kind);
    // The failure is enough to create the map, so that orders arriving later have somewhere to
    // appear.
    expect(view.isReady).toBe(true);
    bring({ 1: place() });
    expect(markers()).toEqual(['1']);
  },
);

test('the first position moves no map on which something was chosen', async () => {
  const choices: ((view: Awaited<ReturnType<typeof startMap>>['view']) => void)[] = [
    (view) => view.map!.panBy([200, 0], { animate: false }),
    (view) => view.selectMarker('current-tasks', order!),
    (view) => view.fitAllToBound(),
  ];
  // Empty at first and filled anew in each round. The choices read the variable only when they are
  // called, so they get the order of their own round.
  let [order] = bring({});
  for (const choose of choices) {
    const { view, device, show } = await startMap();
    [order] = bring({ 1: place() });
    show();
    await expect.poll(() => view.isReady).toBe(true);
    choose(view);
    // Switched off by hand for all three choices alike, so that following is off when the position
    // comes.
    view.autoMapCenter = false;
    const before = view.map!.getCenter();
    device.moveTo(LONDON);
    expect(view.map!.getCenter()).toEqual(before);
  }
});

test('what was chosen when the map appeared isn’t overruled by the overview', async () => {
  const { view, distanceTo, show } = await startMap();
  const [order] = bring({ 1: place(), 2: place(9000) });
  // The choice is made while the map is being rendered. An overview of both orders afterwards
  // would move the centre to about midway between them.
  view.on('maprender', () => view.locateMarker('current-tasks', order!));
  show();
  await expect.poll(() => view.isReady).toBe(true);
  expect(distanceTo(place())).toBeLessThan(5);
});

test('a position that came while the map was hidden counts once it shows', async () => {
  const { view, device, distanceTo, show, hide } = await startMap();
  device.moveTo(place());
  show();
  await expect.poll(() => view.isReady).toBe(true);
  hide();
  // Hiding has to take effect before the device moves, or the position would still meet a visible
  // map.
  await paintedFrame();
  device.moveTo(LONDON);
  expect(distanceTo(place())).toBeLessThan(5);
  show();
  await expect.poll(() => distanceTo(LONDON)).toBeLessThan(5);
});

test('the crew is warned of a refusal once, and when it asks to be followed, until a position comes', async () => {
  const { view, device, show } = await startMap();
  const heard: string[] = [];
  view.on('gpsdenied', () => heard.push('warning'));
  view.on('autocenterchanged', (_, isOn) => heard.push(isOn ? 'following' : 'not following'));
  device.fail('denied');
  // Out of sight, the refusal only ends the following; the warning is kept until the view shows.
  expect(heard).toEqual(['not following']);
  show();
  await expect.poll(() => heard).toEqual(['not following', 'warning']);
  device.fail('denied');
  expect(heard.length).toBe(2);
  view.toggleAutoMapCenter();
  // The toggle adds just the second warning and does not turn following on. splice empties the
  // list for the next check.
  expect(heard.splice(0)).toEqual(['not following', 'warning', 'warning']);

  device.moveTo(place());
  view.toggleAutoMapCenter();
  expect(heard).toEqual(['following']);
});
