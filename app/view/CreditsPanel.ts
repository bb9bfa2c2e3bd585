/*
 * Builds a modal panel with a title, a scrolling middle and two buttons at the bottom. The middle
 * starts out empty and gets its content from `fill`, which takes either a loaded document or
 * nothing. The buttons have no handlers here, so other code has to attach them by their ids.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { CreditsDocument } from 'Morlan/mobile/logic/Credits';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import { html } from 'framework/ui/markup';
import { Panel } from 'framework/ui/Panel';
import './CreditsPanel.css';

declare module 'framework/ui/ids' {
  interface Ids {
    creditsPanel: CreditsPanel;
    creditsContentPanel: Container;
    btnAdditionalCredits: Button;
    btnDismissCredits: Button;
  }
}

/** Names whose work the client contains, with their licences. */
export class CreditsPanel extends Panel {
  constructor() {
    super({
      id: 'creditsPanel',
      cls: 'm-credits',
      layout: 'fit',
      modal: true,
      hideOnMaskTap: true,
      items: [
        { xtype: 'titlebar', docked: 'top', title: text('About') },
        { xtype: 'container', itemId: 'creditsContentPanel', scrollable: 'vertical' },
        {
          xtype: 'container',
          docked: 'bottom',
          cls: 'ui-equal',
          margin: '0 auto',
          padding: 16,
          items: [
            { xtype: 'button', itemId: 'btnAdditionalCredits', ui: 'secondary', text: text('AdditionalCredits') },
            { xtype: 'button', itemId: 'btnDismissCredits', ui: 'primary', text: text('ButtonCloseView') },
          ],
        },
      ],
    });
  }

  /** Without credits it says that they can't be had. */
  fill(credits: CreditsDocument | undefined): void {
    // Only a missing document leads to the error text. One whose `components` are empty still
    // shows its introduction, with no sections after it.
    const content = credits
      ? html`<p>${credits.introduction}</p>${credits.components.map(
          ({ name, licence }) => html`<section><h2>${name}</h2><p>${licence}</p></section>`,
        )}`
      : html`<p class="m-credits-failed-to-load">${text('CreditsError')}</p>`;
    // The constructor makes this container, which is why the lookup can go without a check. Its
    // `itemId`, this selector and the key in `Ids` have to be changed together.
    this.down('#creditsContentPanel')!.setContent(content);
  }
}
