/*
 * Passes `CountdownPanel` its text key and `String` for plain values.
 */
import { CountdownPanel } from 'Mobile/view/CountdownPanel';

export class EmergencyPanel extends CountdownPanel {
  constructor() {
    super('EmergencyText', String);
  }
}
