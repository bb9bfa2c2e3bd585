import { getStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';

export function generateUUID(): string {
  return crypto.randomUUID();
}

/** Tells this device from the others that its user signs in on. It stays for the life of the installation. */
export function generateDeviceID(): string {
  return device.id;
}

/** Where the push service finds this device; empty when it hasn't said so yet. */
export function getDeviceToken(): string {
  const application = getStore('ApplicationStore').first;
  if (!application) Logger.warn('No devToken');
  return application?.data.DeviceToken ?? '';
}
