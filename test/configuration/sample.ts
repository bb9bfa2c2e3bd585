import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { FileUtil } from 'Morlan/common/FileUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { device } from 'platform/Device';
import { Desk } from '../backoffice/Desk';

const crew1 = { Authorization: `Basic ${btoa('crew1:crew1')}` };

/** The configuration of the sample deployment, as clients download it. */
export async function downloadConfiguration(): Promise<any[]> {
  return (await fetch('/ZVWeb/resources/config/0/14', { headers: crew1 })).json();
}

export const desk = new Desk(location.origin);

/** Makes the stores, with these values of configuration objects, or with these elements of a configuration. */
export function configure(objects: Record<string, unknown> | readonly any[]): void {
  createStores();
  const elements = Array.isArray(objects) ? objects : Object.entries(objects).map(([obj, value]) => ({ obj, value }));
  const configuration = getStore('ConfigStore');
  configuration.removeAll();
  configuration.add(elements);
}

/** Lets the client ask the back office for files, as it can once `crew1` has signed in. */
export async function connect(): Promise<void> {
  FileUtil.start();
  await device.start();
  setHostUrl(location.hostname, location.port, 'http');
  Comm.saveAuthentication(crew1);
}
