import { done, Refusal } from '../answer.ts';
import { text } from '../check.ts';
import { decode } from '../credential.ts';
import { resource } from '../resource.ts';

const path = '/Vuv/upload';

/** Headers whose values are to be just so. */
const headerForms = {
  'Content-Type': /^application\/octet-stream; charset=UTF-8$/i,
  DisablePartialUpload: /^true$/,
  Timestamp: /^\d{8}_\d\d:\d\d:\d\d$/,
};

/** Clients ask before they send a photo. */
export const readyForUpload = resource({ method: 'HEAD', path, answer: () => done });

/** Takes a photo of a form. One that comes again, since its answer got lost, replaces itself. */
export const upload = resource({
  method: 'PUT',
  path,
  body: { read: (bytes) => bytes },
  answer({ deployment, headers, body: bytes }) {
    const header = (name: string) => text(headers[name.toLowerCase()], `The header "${name}"`);
    const place = Number(header('Sequence')) - 1;
    const fileName = decode(header('Filename'));
    for (const [name, form] of Object.entries(headerForms)) {
      if (!form.test(header(name))) throw new Refusal(400, `The header "${name}" is wrong.`);
    }
    if (!(Number.isInteger(place) && place >= 0)) throw new Refusal(400, 'The header "Sequence" must count from 1.');
    if (!fileName) throw new Refusal(400, 'The header "Filename" must be percent-encoded.');
    if (Number(header('File-Length')) !== bytes.length) throw new Refusal(400, 'The photo is not whole.');
    deployment.photos.set(`${header('FormID')}_${place}`, { fileName, description: header('Description'), bytes });
    return done;
  },
});
