import { Refusal } from './answer.ts';
import { type Check, type Checked, check, jsonOf, type Members, object, type Reader } from './check.ts';

const stamp = check<string>(
  'a time in UTC such as 2026-03-01T08:00:00Z',
  (value) => /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/.test(value) && !Number.isNaN(Date.parse(value)),
);

/** Some messages have coordinates as text, and an empty one where the position isn't known. */
function coordinate(most: number): Check<number | undefined> {
  const degrees = check<number>(
    `a number of degrees up to ${most}`,
    (value) => Number.isFinite(value) && Math.abs(value) <= most,
  );
  return (value, name) => {
    if (value === undefined || value === '') return undefined;
    return degrees(typeof value === 'string' && value.trim() ? Number(value) : value, name);
  };
}

const sending = { SubmittedAt: stamp, Latitude: coordinate(90), Longitude: coordinate(180) };

const anyMessage = jsonOf(
  check<Record<string, unknown>>(
    'an object with one root key',
    (value) => typeof value === 'object' && value && !Array.isArray(value) && Object.keys(value).length === 1,
  ),
);

/** The root key of a message, which says what it asks for. */
export const actionOf = (bytes: Buffer): string => Object.keys(anyMessage.read(bytes))[0]!;

/** Reads what stands below the root key of a message: these members, and when and where it was sent. */
export function message<M extends Members>(action: string, members: M): Reader<Checked<M & typeof sending>> {
  const rule = object({ ...members, ...sending });
  return {
    action,
    read(bytes) {
      const body = rule(anyMessage.read(bytes)[action], `"${action}"`);
      if ((body.Latitude === undefined) !== (body.Longitude === undefined)) {
        throw new Refusal(400, '"Latitude" and "Longitude" belong together.');
      }
      return body;
    },
  };
}
