import type { Page } from 'playwright';
import { expect } from 'vitest';
import { SURPRISE, signIn, tap } from '../../scripts/browser.js';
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
      const across = Math.floor((middle.x - box.x) / box.width);
      const down = Math.floor((middle.y - box.y) / box.height);
      return { place: `${across}/${down}`, distance: Math.max(Math.abs(across), Math.abs(down)), tile };
    });
    const near = tiles.filter(({ distance }) => distance <= reach);
    if (!near.some(({ distance }) => !distance)) return ['no tile'];
    return near.filter(({ tile }) => !tile.naturalWidth).map(({ place }) => place);
  }, reach);

test('without a network, the map shows the streets around each order and the region between', async ({
  phone,
  server,
}) => {
  const stored = phone.waitForEvent('console', (line) => line.text().includes('No tile of the map has to be fetched'));
  const desk = await begin(phone, server.address);
  const places = (await desk.orders('crew1')).flatMap(({ Order }) => {
    const { PositionLatitude: latitude, PositionLongitude: longitude } = Order.OrderData.BusinessRuleData;
    return latitude ? { latitude, longitude } : [];
  });
  await stored;
  await phone.context().setOffline(true);
  await signIn(phone, server.address);

  await tap(phone, 'Map');
  await tap(phone, 'Follow my position');
  await canvas(phone).focus();
  const zoom = async (key: '+' | '-') => {
    await phone.keyboard.press(key);
    await phone.waitForTimeout(SURPRISE);
  };
  for (let step = 0; step < 4; step++) await zoom('+');
  for (let level = 18; level >= 4; level--) {
    // A fifth of the orders tells enough, and further away there is one picture for all.
    for (let index = 0; index < (level >= 14 ? places.length : 1); index += 5) {
      await phone.context().setGeolocation(places[index]);
      await phone.waitForTimeout(SURPRISE);
      await expect
        .poll(() => blanks(phone, level >= 15 ? 1 : 0), { message: `order ${index} at zoom ${level}` })
        .toEqual([]);
    }
    await zoom('-');
  }
});
