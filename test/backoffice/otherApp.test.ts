import { afterAll, expect, test } from 'vitest';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, stop } = await startBackOffice();
afterAll(stop);

const PROXIED = { 'X-Forwarded-For': '10.0.0.1', Referer: 'https://crew.example/' };

test('the other app also serves clients behind a proxy, which know it by their own origin', async () => {
  const { headers } = new CrewClient(origin, 'crew1');
  const configuration = await fetch(`${origin}/ZVWeb/resources/config/none/14`, {
    headers: { ...headers, ...PROXIED },
  });
  expect(await configuration.text()).toContain('"urlScheme":"https://crew.example/backoffice/app"');
  const answer = await fetch(`${origin}/backoffice/app?formname=PoleCheck&formid=f%221`, { headers: PROXIED });
  const [, address = ''] = /href="([^"]*)"/.exec(await answer.text())!;
  const back = new URL(address.replaceAll('&#38;', '&'), origin);
  expect([back.pathname, back.searchParams.get('formid')]).toEqual(['/updateform', 'f"1']);
  expect(JSON.parse(back.searchParams.get('data')!)).toMatchObject({ 'Pole.Height': 12.5 });
});

test('it shows what it is given as text', async () => {
  const query = new URLSearchParams({ formname: 'constructor', '<i>': '<script>alert(1)</script>' });
  const page = await (await fetch(`${origin}/backoffice/app?${query}`)).text();
  expect(page).toContain('&#60;script&#62;alert(1)&#60;/script&#62;');
  expect(page).not.toMatch(/<script|<i>|href/);
});
