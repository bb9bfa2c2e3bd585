import { Features } from 'Morlan/mobile/logic/Features';
import { elementsOf } from 'framework/data/fields';
import type { FormPanel } from 'framework/ui/FormPanel';
import { device } from 'platform/Device';
import './markHostValidated.css';

const SIGN = 'kep-icon-host-validate-pass';

/** Puts a sign into the labels of the fields that the customer's own systems check. On phones they check nothing. */
export function markHostValidated(form: FormPanel, fieldNames?: readonly string[] | null): void {
  if (device.type === 'Phone' || !Features.enabled.HostValidation) return;
  for (const name of elementsOf(fieldNames)) {
    const label = form.field(name)?.labelElement;
    if (!label || label.querySelector(`.${SIGN}`)) continue;
    const sign = document.createElement('span');
    sign.className = `ui-icon ${SIGN}`;
    label.append(sign);
  }
}
