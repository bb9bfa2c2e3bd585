import { text } from 'Morlan/mobile/common/Localization';
import type { FormPanel } from 'framework/ui/FormPanel';
import { paintedFrame } from 'framework/ui/frames';
import { hideMask, showMask } from 'framework/ui/masks';
import { GeoField } from './GeoField';

/** The name of the mask. */
const LOCATING = 'waiting for a position';

const searchesIn = (form: FormPanel) =>
  form.fields.filter((field): field is GeoField => field instanceof GeoField && field.isLocating);

/** A position is still being looked for. */
export const isLocating = (form: FormPanel) => searchesIn(form).length > 0;

/**
 * Masks a form while positions are being looked for in it, unless the user leaves it. Gives the first field that has got
 * none.
 */
export async function awaitPositions(form: FormPanel, isLeft: () => boolean): Promise<GeoField | undefined> {
  const fields = searchesIn(form);
  showMask(form, { work: LOCATING, text: text('GpsGetInProgress') });
  while (isLocating(form) && !isLeft()) await paintedFrame();
  hideMask(form, LOCATING);
  return fields.find(({ value }) => !value);
}
