import { text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';
import type { Item } from 'framework/ui/factory';
import logo from 'resources/images/logo.svg';
import mark from 'resources/images/mark.svg';
import './SignInCard.css';

/** What the phone's cards before the sign-in have in common: the product's face, and who made it. */
export class SignInCard extends Container {
  /**
   * `id` may be left out: LoginPane names its card, while LockScreenPane passes items alone.
   */
  constructor({ id, items }: { id?: string; items: Item[] }) {
    super({
      id,
      cls: 'm-phone-signin',
      scrollable: 'vertical',
      items: [
        { xtype: 'image', src: mark, cls: 'm-phone-signin-mark' },
        { xtype: 'label', itemId: 'apptitle', cls: 'm-phone-signin-title', text: text('AppTitle') },
        ...items,
        {
          xtype: 'container',
          docked: 'bottom',
          cls: 'm-phone-signin-foot',
          items: [
            { xtype: 'label', itemId: 'copyright', text: text('Copyright') },
            { xtype: 'image', src: logo, label: text('AppTitle') },
          ],
        },
      ],
    });
  }
}
