/*
 * Drives the credits panel as a user would, by firing the application event and clicking its
 * buttons, and reads the result from the DOM. The panel fills asynchronously, so read() polls for
 * the expected text before it hands over the element. The first pass runs without a loadable
 * credits file, the second after the path was replaced, which shows that the file is fetched at
 * each opening.
 */
import { app } from 'Mobile/app';
import { CreditsController } from 'Mobile/controller/CreditsController';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { Credits } from 'Morlan/mobile/logic/Credits';
import 'framework/ui/kinds';
import { Root } from 'framework/ui/Root';
import { find, findAll } from 'framework/ui/registry';
import { otherApps } from 'platform/Apps';
import { beforeAll, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

beforeAll(() => {
  new Root().add({ xtype: 'container', id: 'mainpane' });
  new CreditsController().init();
  setHostUrl('a.example', '8443', 'https');
});

/** Opens the panel, and gives what it says in the end. */
async function read(text: string): Promise<HTMLElement> {
  app.fire('creditsTap');
  await expect.poll(() => find('#creditsContentPanel')?.element.textContent).toContain(text);
  return find('#creditsContentPanel')!.element;
}

test('the credits are read anew each time, and without them the panel still leads to those of the server', async () => {
  expectError('Failed to load the file: "/data/credits.json"');
  await read('Cannot load the credits');
  const openLink = vi.spyOn(otherApps, 'openLink').mockResolvedValue(true);
  find('#btnAdditionalCredits')!.element.click();
  expect(openLink).toHaveBeenCalledWith('https://a.example:8443/ZVWeb/Credits.html');
  find('#btnDismissCredits')!.element.click();
  expect(find('#creditsPanel')!.isVisible).toBe(false);

  const licence = 'By <a href="https://a.example">A</a>, see https://a.example';
  const document = { introduction: 'Thanks', components: [{ name: 'a', licence }] };
  // The path is set between two openings. Encoding is needed because the JSON holds quotes and
  // angle brackets.
  Credits.creditsFilePath = `data:application/json,${encodeURIComponent(JSON.stringify(document))}`;
  const content = await read(licence);
  // The licence must appear as literal text, so no anchor may come of its markup.
  expect([content.querySelector('a'), findAll('#creditsPanel').length]).toEqual([null, 1]);
});
