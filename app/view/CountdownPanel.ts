import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { Label } from 'framework/ui/Label';
import { html } from 'framework/ui/markup';
import { Panel } from 'framework/ui/Panel';
import './CountdownPanel.css';

declare module 'framework/ui/ids' {
  interface Ids {
    emergencypanel: CountdownPanel;
    emergencylabel: Label;
    btncancelemergency: Button;
  }
}

/** Counts down to an emergency, which can still be called off. No mask gets in the way of that. */
export class CountdownPanel extends Panel {
  readonly #message: string;
  readonly #write: (seconds: number) => string;

  /** The message is the key of a text with a place for what `write` makes of the seconds. */
  constructor(message: string, write: (seconds: number) => string) {
    super({
      id: 'emergencypanel',
      layer: 'lock',
      top: '25%',
      width: 'min(90%, 27.5rem)',
      items: [
        { xtype: 'titlebar', docked: 'top', title: text('Emergency') },
        { xtype: 'label', id: 'emergencylabel', cls: 'm-emergency-label' },
        {
          xtype: 'container',
          docked: 'bottom',
          cls: 'm-action-toolbar',
          layout: 'hbox',
          padding: 16,
          items: [{ xtype: 'button', id: 'btncancelemergency', ui: 'secondary', text: text('Cancel') }],
        },
      ],
    });
    this.#message = message;
    this.#write = write;
  }

  showCountdown(seconds: number): void {
    const parts = text(this.#message).split(/(\{0\})|<br\s*\/?>/);
    const number = html`<span class="m-emergency-countdown">${this.#write(seconds)}</span>`;
    this.down('#emergencylabel')!.text = html`${parts.map((part) => (part === '{0}' ? number : (part ?? ' ')))}`;
  }
}
