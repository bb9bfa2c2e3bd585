import { text } from 'Morlan/mobile/common/Localization';
import { html, type Markup } from 'framework/ui/markup';

interface RowButton {
  /** Makes its class, `md-<role>-btn`, by which those who handle taps on the list tell the buttons apart. */
  role: string;
  /** The text key of what a screen reader says of it. */
  label: string;
  /** In place of that of its role. */
  iconCls?: string;
  badgeText?: string | number;
  /** Taps on it are ignored. */
  disabled?: boolean;
}

/** A button inside a row, drawn with it. */
export function rowButton({ role, label, iconCls = `md-${role}-icon`, badgeText, disabled }: RowButton): Markup {
  return html`<button type="button" class="ui-button ui-button-usual md-${role}-btn${disabled ? ' md-btn-disabled' : ''}"
    aria-disabled="${String(!!disabled)}"><span
    class="ui-icon ${iconCls}"></span><span class="ui-unseen">${text(label)}</span>${badgeText && html`<span class="ui-badge">${badgeText}</span>`}</button>`;
}
