import { MainPane } from 'Mobile/view/phone/MainPane';
import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';
import { Base } from './Base';

export class Phone extends Base {
  readonly name = 'Phone';
  override readonly views = { mainPane: MainPane };

  isActive = () => device.type === 'Phone';
  getProfileScreenOrientation = () => 'portrait' as const;

  override launch(): void {
    Logger.info('Starting up using Phone profile');
    super.launch();
  }
}
