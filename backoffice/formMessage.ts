import { Refusal } from './answer.ts';
import { check, list, only, optional, whole, word } from './check.ts';
import type { Values } from './deployment/Order.ts';

export const filled = check<string>('a text that is not empty', (value) => typeof value === 'string' && value !== '');

const photo = only({ FileName: filled, Description: word(''), Size: whole(0, 1e9), Url: filled });

/** What a form says of its photos, which come after it. */
export const photos = optional(only({ FormAttachmentInfo: list(photo) }));

/** The photos of a form with the places on this server where they will be, as the form has to say already. */
export function placesOf(attachments: ReturnType<typeof photos>, formId: string) {
  return (attachments?.FormAttachmentInfo ?? []).map((each, index) => {
    const place = `/Vuv/Attachment/${formId}_${index}`;
    if (!each.Url.endsWith(place)) throw new Refusal(400, `${each.Url} is not where the photo will be.`);
    return { ...each, Url: place };
  });
}

/** The one section that an object has, if it has any: that of this name. */
export function sectionOf(data: Values = {}, name: unknown): unknown {
  const stranger = Object.keys(data).find((section) => section !== name);
  if (stranger !== undefined) throw new Refusal(400, `"${stranger}" does not belong to "${name}".`);
  return data[name as string];
}
