import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';

/** By Android's own names. The application's package declares the same ones. */
const PERMISSIONS = [
  'READ_PHONE_STATE',
  'CAMERA',
  'VIBRATE',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'ACCESS_LOCATION_EXTRA_COMMANDS',
  'INTERNET',
  'WRITE_EXTERNAL_STORAGE',
  'READ_EXTERNAL_STORAGE',
  'ACCESS_NETWORK_STATE',
  'GET_ACCOUNTS',
  'BROADCAST_STICKY',
  'READ_LOGS',
  'ACTIVITY_RECOGNITION',
  'FOREGROUND_SERVICE',
];

/** What was overlooked at the start is asked for once more, this many milliseconds after the device is ready. */
const SECOND_REQUEST = 5000;

/** Asks for what the client needs of an Android device. A refusal shows in the feature that needs it. */
export const AndroidPermissions = {
  start(): void {
    AndroidPermissions.requestPermissions();
    device.onReady(() => setTimeout(AndroidPermissions.requestPermissions, SECOND_REQUEST));
  },

  async requestPermissions(): Promise<void> {
    if (device.system !== 'Android' || (await device.requestPermissions(PERMISSIONS))) return;
    Logger.info('Android permissions not requested: the device asks when they are needed');
  },
};
