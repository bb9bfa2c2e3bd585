import { request } from 'Morlan/mobile/comm/request';
import { getMapPropertiesUrl, resource, setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { beforeEach, expect, test } from 'vitest';
import { Desk } from '../backoffice/Desk';

const PAGE = '\n<!doctype html><title>Welcome</title>';

const desk = new Desk(location.origin);

beforeEach(async () => {
  await desk.reset();
  setHostUrl(location.hostname, location.port, 'http');
});

test.for([
  { answer: 'no text', fault: { status: 200 }, status: 200 },
  { answer: 'plain text', fault: { status: 200, body: 'OK' }, status: 200 },
  { answer: 'JSON', fault: { status: 200, body: '{}' }, status: 200 },
  { answer: 'no content', fault: { status: 204 }, status: 204 },
  { answer: 'a page with the server behind it', fault: { status: 200, body: PAGE }, status: 200 },
  { answer: 'a page in place of the server', fault: { status: 200, body: PAGE, times: 9 }, status: 0 },
  { answer: 'a network that wants a sign-in', fault: { status: 511, body: PAGE }, status: 0 },
  { answer: 'an error page, not found', fault: { status: 404, body: PAGE }, status: 404 },
  { answer: 'an error page, failed', fault: { status: 500, body: PAGE }, status: 500 },
])('$answer gives status $status', async ({ fault, status }) => {
  await desk.fault(fault);
  expect(await request('PUT', resource`orders/1/state`, {}, '{}')).toMatchObject({
    status,
    responseText: (status && fault.body) || '',
  });
});

test('a page that answers the question who is there raises no further questions', async () => {
  await desk.fault({ status: 200, body: PAGE, times: 9 });
  expect(await request('GET', getMapPropertiesUrl())).toMatchObject({ status: 0 });
  expect(await desk.requests()).toHaveLength(2);
});
