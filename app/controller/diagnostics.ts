import { Email } from 'Morlan/mobile/common/Email';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { localValues } from 'Morlan/mobile/common/localValues';
import { askYesNo } from 'framework/ui/MessageBox';

// What every menu offers to whoever looks for a fault.

/** Says which server the client works with, by the name that people have given it. */
export const connectionText = (): string =>
  filledText('ConnectedTo', localValues.get('servername') || text('MenuItemConnectedToDefaultValue'));

/** Has the log mailed to support, if that is meant. */
export async function offerToSendLog(): Promise<void> {
  if ((await askYesNo(text('ConfirmSendLog'), text('StartSendLog'))) === 'yes') await Email.sendLog();
}
