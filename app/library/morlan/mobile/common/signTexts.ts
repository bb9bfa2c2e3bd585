import { text } from './Localization';

/** What style sheets have a screen reader say of the signs that they draw: `--say-…` variables, by their text keys. */
const SIGNS = {
  unread: 'SignUnread',
  news: 'SignNews',
  active: 'SignActive',
  suspended: 'SignSuspended',
  emergency: 'SignEmergency',
  acknowledged: 'SignAcknowledged',
  enroute: 'SignEnroute',
  onsite: 'SignOnsite',
  urgent: 'SignUrgent',
  turn: 'SignTurn',
  'turn-soon': 'SignTurnSoon',
  'turn-later': 'SignTurnLater',
  'own-step': 'SignOwnStep',
  closed: 'SignClosed',
  yes: 'Yes',
  no: 'No',
  faulty: 'SignFaulty',
  required: 'SignRequired',
  'order-changed': 'SignOrderChanged',
  'host-checked': 'SignHostChecked',
  'host-pending': 'SignHostPending',
  'host-passed': 'SignHostPassed',
  'host-failed': 'SignHostFailed',
  unsupported: 'SignUnsupported',
  'not-downloaded': 'SignNotDownloaded',
  downloading: 'SignDownloading',
  failed: 'SignFailed',
};

/** Hands the texts over, as they are now. Each ends so that it doesn't run into the next word. */
export function fillSignTexts(): void {
  const { style } = document.documentElement;
  for (const [sign, key] of Object.entries(SIGNS)) style.setProperty(`--say-${sign}`, JSON.stringify(`${text(key)}, `));
}
