import { type Answer, Refusal } from '../answer.ts';
import { decode } from '../credential.ts';
import { findDocument } from '../deployment/sampleDocuments.ts';
import { resource } from '../resource.ts';

function answerWith(place: string): Answer {
  const document = findDocument(place);
  if (!document) throw new Refusal(404, `There is no document "${place}".`);
  return { status: 200, ...document };
}

/** A document by its name, or by its address: that is only looked up, never asked. */
export const download = resource({
  method: 'GET',
  path: '/Vuv/download',
  open: true,
  answer({ query }) {
    const [, place = ''] = /^https?:\/\/[^/]*\/Vuv\/documents\/(.*)$/.exec(query.get('url') ?? '') ?? [];
    return answerWith(query.get('file') ?? decode(place) ?? '');
  },
});

/** A document that has an address of its own. */
export const documentAt = resource({
  method: 'GET',
  path: '/Vuv/documents/:folder/:name',
  open: true,
  answer: ({ params: { folder, name } }) => answerWith(`${folder}/${name}`),
});

/** A photo that belongs to a form. Until it has come, only the form tells of it. */
export const photo = resource({
  method: 'GET',
  path: '/Vuv/Attachment/:place',
  open: true,
  answer({ deployment, params: { place } }) {
    const present = deployment.photos.get(place!);
    if (!present) throw new Refusal(404, `There is no photo "${place}" yet.`);
    return { status: 200, type: 'image/jpeg', body: present.bytes };
  },
});
