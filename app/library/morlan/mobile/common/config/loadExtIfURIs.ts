import { ExternalInterface } from 'Morlan/mobile/common/ExternalInterface';
import { getConfigValue } from './access';

/** Links to other applications are built as the configuration says. */
export function loadExtIfURIs(): void {
  ExternalInterface.setAppURIs(getConfigValue('ExternalInterface'));
}
