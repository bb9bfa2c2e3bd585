import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { ItemConfig } from 'framework/ui/factory';

declare module 'framework/ui/ids' {
  interface Ids {
    btntakepicture: Button;
    btnselectphoto: Button;
    btnattachments: Button;
  }
}

const photoButton = (itemId: string, iconCls: string, label: string): ItemConfig => ({
  xtype: 'button',
  itemId,
  iconCls,
  label: text(label),
  disabled: true,
});

/** What the pane of a form takes, chooses and shows photos by. `PhotoController` sees to them. */
export const photoButtons = () => ({
  camera: photoButton('btntakepicture', 'kep-icon-camera', 'TakePhoto'),
  album: photoButton('btnselectphoto', 'kep-icon-select-photo', 'ChoosePhoto'),
  photos: photoButton('btnattachments', 'kep-icon-attachment', 'PhoneAttachmentsUploadTitle'),
});
