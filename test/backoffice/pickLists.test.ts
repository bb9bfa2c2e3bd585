import { strFromU8, unzipSync } from 'fflate';
import { afterAll, expect, test } from 'vitest';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, stop } = await startBackOffice();
afterAll(stop);
const client = new CrewClient(origin, 'crew1');

async function download(): Promise<Record<string, any>> {
  const answer = await client.request('GET', 'config/picklist?myversion=-1');
  const files = unzipSync(new Uint8Array(await answer.arrayBuffer()));
  return Object.fromEntries(Object.entries(files).map(([name, content]) => [name, JSON.parse(strFromU8(content))]));
}

const check = async (version: string) =>
  (await client.request('GET', `config/checkpicklist?myversion=${version}`)).status;

test('every list that a form names is in the package', async () => {
  const lists = Object.keys(await download()).map((file) => `"${file.replace('.json', '')}"`);
  const named = new Set(JSON.stringify(await client.get('config/0/14')).match(/"PICKLIST_\w+"/g));
  expect(named.size).toBeGreaterThan(8);
  expect([...named].filter((name) => !lists.includes(name))).toEqual([]);
});

test('the desk replaces a list, of which clients hear by the version, until the reset', async () => {
  const before = await download();
  const { PicklistVersion } = before['manifest.json'].Manifest;
  expect([await check('-1'), await check(PicklistVersion)]).toEqual([200, 204]);
  const list = [{ Code: 'VANS', children: [{ Code: 'VAN', leaf: true }] }];
  await desk.putPickList('PICKLIST_VEHICLE', list);
  const after = await download();
  expect(after).toEqual({ ...before, 'PICKLIST_VEHICLE.json': list, 'manifest.json': after['manifest.json'] });
  expect([await check(PicklistVersion), await check(after['manifest.json'].Manifest.PicklistVersion)]).toEqual([
    200, 204,
  ]);
  await expect(desk.putPickList('PICKLIST_VEHICLE', [{ leaf: true }])).rejects.toThrow('"Code" of');
  await desk.reset();
  expect(await download()).toEqual(before);
});
