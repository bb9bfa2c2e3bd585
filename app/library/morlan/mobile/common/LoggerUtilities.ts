import { findStore } from 'Mobile/store/getStore';
import { device } from 'platform/Device';
import { network } from 'platform/Network';
import { getConfigValue } from './config/access';
import { Globals } from './Globals';
import { localValues } from './localValues';
import { getHost, getPort, getProtocol } from './utilities/address';
import { Version } from './Version';

/** What support staff need to know of the device, the client and its user. */
export const LoggerUtilities = {
  /** The log-on id of the signed-in user. */
  getCurrentUserID(): string | null {
    return findStore('CurrentUserStore')?.getCurrentUserID() ?? null;
  },

  /** A JSON object. What the device or the sign-in hasn't told is left out. */
  getSystemInfo(): string {
    const { version, gitCommitId } = Version.appInfo;
    const host = getHost();
    return JSON.stringify({
      'DEVICE.INFO': 'Available',
      'DRAFTON.VERSION': getConfigValue('ConfigVersion'),
      'PICKLIST.VERSION': localValues.get(Globals.STORAGE_KEY_PICKLIST_VERSION),
      'ZV.VERSION': `${version} (${gitCommitId})`,
      'ZV.TECHID': LoggerUtilities.getCurrentUserID(),
      'SERVER.HOST': host && `${host}:${getPort()}`,
      'SERVER.PROTOCOL': getProtocol(),
      'DEVICE.CONNECTION': network.type,
      'DEVICE.NAME': device.name,
      'DEVICE.BRIDGE': device.shell,
      'DEVICE.PLATFORM': device.system,
      'DEVICE.UUID': device.id,
      'DEVICE.VERSION': device.version,
      'DEVICE.MODEL': device.model,
    });
  },
};
