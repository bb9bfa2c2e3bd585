/*
 * Hands `CountdownPanel` the phone's text key and its way of writing the time.
 */
import { CountdownPanel } from 'Mobile/view/CountdownPanel';

export class EmergencyPanel extends CountdownPanel {
  constructor() {
    super('PhoneEmergencyText', toMMSS);
  }
}

/** Minutes and seconds: 00:09. */
function toMMSS(seconds: number): string {
  // 75 gives 1.25 and 15, which are floored and padded to 01:15.
  return [seconds / 60, seconds % 60].map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
}
