/*
 * Checks that documents and photos can be fetched by what orders and forms say about them. The
 * tests collect attachment entries as a client would, turn each into a request by its address or
 * its file name, and compare the bytes with the listed type and size. The server is shared and not
 * reset between tests, so the form stored by the last one stays until the server stops.
 */
import { afterAll, expect, test } from 'vitest';
import { CrewClient, uploadHeaders } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);

const crew1 = new CrewClient(origin, 'crew1');
const STATION = '4190003';

interface Listed {
  FileName: string;
  Url: string;
  Size: number;
}

/** How files of each type begin. */
const BEGINNINGS: Record<string, string> = {
  pdf: '%PDF-',
  jpg: '\xff\xd8\xff',
  png: '\x89PNG',
  tiff: 'II*\0',
  xlsx: 'PK',
};

/**
 * A lone attachment may come without a list around it, and an order without attachments may lack
 * the property. Wrapping and flattening gives a list in each case.
 */
const listOf = ({ OrderData }: any): Listed[] => [OrderData.Attachments?.OrderAttachment ?? []].flat();
const attachmentsOf = async (number: string) => listOf((await crew1.get(`orders/${number}/detailsonly`)).Order);

/**
 * An entry with both name and address is fetched straight from its address. One that has only an
 * address or only a name goes through the download, which looks it up by that.
 */
async function fetchDocument({ FileName, Url }: Listed): Promise<Response> {
  const lookUp = Url ? `url=${encodeURIComponent(Url)}` : `file=${encodeURIComponent(FileName)}`;
  return fetch(Url && FileName ? Url : `${origin}/Vuv/download?${lookUp}`);
}

test('every document that an order lists is there, in the type that its name says, but for the lost one', async () => {
  const inspected = [(await crew1.get('orders/4190004/activities/0/35')).Order.Activities.Activity].flat();
  const ofPoles = inspected.flatMap(({ ActivityData }) => [ActivityData.Attachments.ActivityAttachment].flat());
  const regular = (await desk.orders('crew1')).flatMap(({ Order }) => listOf(Order)).filter(({ Url }) => !Url);
  // Keyed by address, or by name where there is none, so that a document listed by several orders
  // is fetched and counted once.
  const documents = new Map(
    [...(await attachmentsOf(STATION)), ...ofPoles, ...regular].map((each) => [each.Url || each.FileName, each]),
  );
  expect(documents.size).toBe(16);
  const wrong: string[] = [];
  for (const [place, listed] of documents) {
    const answer = await fetchDocument(listed);
    const bytes = Buffer.from(await answer.arrayBuffer());
    const beginning = BEGINNINGS[place.split('.').at(-1)!]!;
    // In latin1 each byte becomes one character, so the text can be compared with the beginning
    // byte by byte.
    const isRight = bytes.toString('latin1', 0, beginning.length) === beginning;
    // The size may differ by two percent either way: for a listed size of 1000, anything from 980
    // to 1020 bytes passes.
    const isLarge = Math.abs(bytes.length - listed.Size) > listed.Size / 50;
    if (answer.status !== 200 || !isRight || isLarge) wrong.push(`${place}: ${answer.status}, ${bytes.length} bytes`);
  }
  expect(wrong).toEqual([expect.stringMatching(/^old-wiring.pdf: 404/)]);
});

test('addresses are full ones of this server, by the name that the client knows', async () => {
  const addresses = async (headers: Record<string, string>, part = 'detailsonly') => {
    const answer = await fetch(`${origin}/ZVWeb/resources/orders/${STATION}/${part}`, {
      headers: { ...crew1.headers, ...headers },
    });
    const urls = listOf((await answer.json()).Order).flatMap(({ Url }) => (Url ? new URL(Url).origin : []));
    return [...new Set(urls)];
  };
  // Only the Referer whose query names its host changes the addresses. A Referer without that,
  // even along with an Origin, leaves them at the server's own.
  expect(await addresses({ Referer: 'https://crew.example/?host=crew.example' })).toEqual(['https://crew.example']);
  expect(await addresses({ Referer: 'https://other.example/', Origin: 'https://other.example' })).toEqual([origin]);
  expect(await addresses({})).toEqual([origin]);
  expect(await addresses({}, 'details')).toEqual([origin]);
});

test('an address is looked up, never asked', async () => {
  // A foreign host, an existing path of this server that is no document, and a text that is no
  // address. Answering 404 to the second shows that the server doesn't fetch what it is given.
  for (const url of ['http://other.example/Vuv/documents/none.pdf', `${origin}/backoffice/requests`, '%']) {
    expect((await fetch(`${origin}/Vuv/download?url=${encodeURIComponent(url)}`)).status).toBe(404);
  }
});

test('the photos of a form can be had once they have come, by the address that its history has', async () => {
  const Attachments = { FormAttachmentInfo: { FileName: 'a.jpg', Url: '/Vuv/Attachment/form-1_0' } };
  const form = { OrderNumber: STATION, FormId: 'form-1', FormName: 'JobReport', SubmittedAt: '', SubmittedBy: 'crew1' };
  deployment().forms.set('form-1', { ...form, Attachments });
  const { WorkHistoryDetails } = await crew1.get('orders/form-1/workhistorydetails');
  const { Url } = WorkHistoryDetails.Attachments.FormAttachmentInfo;
  // The history makes a full address of the relative one stored above, before the photo is there.
  // The same address answers 404 now and has the photo after the upload.
  expect([Url, (await fetch(Url)).status]).toEqual([`${origin}/Vuv/Attachment/form-1_0`, 404]);
  const headers = { ...crew1.headers, ...uploadHeaders({ 'File-Length': '5' }) };
  await fetch(`${origin}/Vuv/upload`, { method: 'PUT', headers, body: 'photo' });
  expect(await (await fetch(Url)).text()).toBe('photo');
});
