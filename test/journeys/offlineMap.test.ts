import type { Page } from 'playwright';
import { expect } from 'vitest';
import { SURPRISE, signIn, tap } from '../../scripts/browser.js';
import type { Desk } from '../backoffice/Desk.ts';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';

/** It follows the device, and keys zoom it. */
const canvas = (page: Page) => page.locator('#tmapview .m-map-canvas');

/** Where there is no picture: on the tile in the middle of the map, or so many tiles away from it. */
const blanks = (page: Page, reach: number) =>
  canvas(page).evaluate((map, reach) => {
    const { x, y, width, height } = map.getBoundingClientRect();
    const middle = { x: x + width / 2, y: y + height / 2 };
    const tiles = [...map.querySelectorAll<HTMLImageElement>('img.leaflet-tile')].map((tile) => {
      const box = tile.getBoundingClientRect();
      // Counts in tiles from the middle of the map. With tiles of 256 pixels, one whose left edge
      // is 400 pixels left of the middle gives floor(400 / 256) = 1, and the one under the middle
      // gives 0.
      const across = Math.floor((middle.x - box.x) / box.width);
      const down = Math.floor((middle.y - box.y) / box.height);
      return { place: `${across}/${down}`, distance: Math.max(Math.abs(across), Math.abs(down)), tile };
    });
    // The distance is the larger of the two counts, so a reach of 1 covers a square of three by
    // three tiles.
    const near = tiles.filter(({ distance }) => distance <= reach);
    // Without this, a map that has no tiles would pass as one without blanks.
    if (!near.some(({ distance }) => !distance)) return ['no tile'];
    // An image that hasn't loaded, or has failed, has a naturalWidth of 0.
    return near.filter(({ tile }) => !tile.naturalWidth).map(({ place }) => place);
  }, reach);

/** What stands in the place of tiles that haven't come: something enlarged for each, or nothing for some. */
const look = (page: Page) =>
  canvas(page).evaluate((map) => {
    const missing = [...map.querySelectorAll('img.leaflet-tile:not(.leaflet-tile-loaded)')];
    const isBlank = missing.some((tile) => !tile.previousElementSibling?.matches('.m-map-stand-in'));
    return isBlank ? 'blank' : missing.length ? 'enlarged' : 'whole';
  });

/** The library notes the scale of the map there. */
const zoomOf = (page: Page) =>
  canvas(page)
    .locator('.leaflet-proxy')
    .evaluate((note: HTMLElement) => 1 + Math.log2(new DOMMatrix(note.style.transform).a));

/** Brings the map to a scale by keys. It ignores them while it changes its scale. */
async function zoomTo(page: Page, zoom: number): Promise<void> {
  await canvas(page).focus();
  // Presses at most one key for each poll and returns the scale from before the key. The poll
  // therefore ends only after a reading that found the goal and pressed nothing.
  const press = async () => {
    const present = await zoomOf(page);
    if (present !== zoom) await page.keyboard.press(present < zoom ? '+' : '-');
    return present;
  };
  await expect.poll(press, { timeout: 30_000 }).toBe(zoom);
}

/** Has the client keep the map of the crew's work, and gives the desk. */
async function beginWithMap(page: Page, address: string): Promise<Desk> {
  // The wait is set up before the sign-in, because the line may be logged while begin is still
  // running.
  const stored = page.waitForEvent('console', {
    predicate: (line) => line.text().includes('No tile of the map has to be fetched'),
    timeout: 90_000,
  });
  const desk = await begin(page, address);
  await stored;
  return desk;
}

test('the map leads a crew that drives, whatever becomes of the network', async ({ phone, server }) => {
  const desk = await beginWithMap(phone, server.address);
  await tap(phone, 'Map');
  await tap(phone, 'Follow my position');
  await zoomTo(phone, 16);
  let metres = 0;
  // Moves 300 metres south and 300 west. A degree of latitude has about 111,200 metres; a degree
  // of longitude has only about 64,600 this far north. The first step thus takes about 0.0027 from
  // the latitude and 0.0046 from the longitude.
  const drive = async () => {
    metres += 300;
    await phone
      .context()
      .setGeolocation({ latitude: 54.4975 - metres / 111_200, longitude: -2.5905 - metres / 64_600 });
    await phone.waitForTimeout(SURPRISE);
  };
  const expectMap = (state: string) => expect.poll(() => look(phone), { timeout: 20_000 }).toBe(state);
  for (let step = 0; step < 4; step++) await drive();

  // Six tile requests fail while the network stays up. The map first has to fill the gaps with
  // something enlarged, then become whole without help.
  await desk.fault({ path: '/map/map/', status: 503, times: 6 });
  await drive();
  await drive();
  await expectMap('enlarged');
  await expectMap('whole');

  await phone.context().setOffline(true);
  for (let step = 0; step < 4; step++) {
    await drive();
    // Offline the gaps stay, but at each step something enlarged has to stand in them.
    await expectMap('enlarged');
  }

  // The delay is set before the network returns, so that the enlarged state lasts long enough to
  // be seen.
  await desk.fault({ path: '/map/map/', delay: 3000, times: 12 });
  await phone.context().setOffline(false);
  await drive();
  await expectMap('enlarged');
  await expectMap('whole');
});

test('the map is there while a finger still moves it', async ({ phone, server }) => {
  await begin(phone, server.address);
  await tap(phone, 'Map');
  const { x, y, width, height } = (await canvas(phone).boundingBox())!;
  const isFilled = () =>
    canvas(phone).evaluate((map) => {
      const edges = [...map.querySelectorAll('img.leaflet-tile-loaded')].map((tile) => tile.getBoundingClientRect().y);
      // The topmost loaded tile has to reach the upper edge of the map. With no loaded tile,
      // Math.min gives Infinity and the answer is false.
      return Math.min(...edges) <= map.getBoundingClientRect().y;
    });
  await expect.poll(isFilled).toBe(true);
  await phone.mouse.move(x + width / 2, y + 20);
  await phone.mouse.down();
  // Pulls the map down, which uncovers its upper part. The button is released only after the
  // check, so the tiles have to come during the movement.
  await phone.mouse.move(x + width / 2, y + height - 20, { steps: 20 });
  await expect.poll(isFilled).toBe(true);
  await phone.mouse.up();
});

test('without a network, the map shows the streets around each order and the region between', {
  timeout: 240_000,
}, async ({ phone, server }) => {
  const desk = await beginWithMap(phone, server.address);
  const places = (await desk.orders('crew1')).flatMap(({ Order }) => {
    const { PositionLatitude: latitude, PositionLongitude: longitude } = Order.OrderData.BusinessRuleData;
    // Orders without a latitude drop out, as flatMap adds nothing for an empty list.
    return latitude ? { latitude, longitude } : [];
  });
  await phone.context().setOffline(true);
  await signIn(phone, server.address);

  await tap(phone, 'Map');
  await tap(phone, 'Follow my position');
  for (let level = 18; level >= 4; level--) {
    await zoomTo(phone, level);
    // A fifth of the orders tells enough, and further away there is one picture for all.
    for (let index = 0; index < (level >= 14 ? places.length : 1); index += 5) {
      await phone.context().setGeolocation(places[index]);
      await phone.waitForTimeout(SURPRISE);
      // From scale 15 upwards the eight tiles around the middle one have to be there too; further
      // out the middle one is enough.
      await expect
        .poll(() => blanks(phone, level >= 15 ? 1 : 0), { message: `order ${index} at zoom ${level}` })
        .toEqual([]);
    }
  }
});
