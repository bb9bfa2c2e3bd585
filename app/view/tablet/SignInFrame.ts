import { text } from 'Morlan/mobile/common/Localization';
import { TovFrame } from 'Morlan/ux/TovFrame';
import type { Item } from 'framework/ui/factory';
import 'Morlan/ux/frameCard.css';
import './SignInFrame.css';

/** What the tablet's cards have in common on which somebody types a password. */
export class SignInFrame extends TovFrame {
  constructor({ id, items }: { id?: string; items: Item[] }) {
    super({
      id,
      cls: 'kep-frame-card',
      contentItems: [
        { xtype: 'label', cls: 'm-signin-welcome', text: text('SignInWelcome') },
        { xtype: 'panel', cls: 'm-signin-form', items },
      ],
    });
  }
}
