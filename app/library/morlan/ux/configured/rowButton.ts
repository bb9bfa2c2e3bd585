import { text } from 'Morlan/mobile/common/Localization';
import { html, type Markup } from 'framework/ui/markup';

interface RowButton {
  /** Makes its class, `md-<role>-btn`, by which those who handle taps on the list tell the buttons apart. */
  role: string;
  /** The text key of its `aria-label`. */
  label: string;
  /** The icon, where it isn't that of the role. */
  icon?: string;
  hidden?: boolean;
  /** Taps on it are ignored. */
  disabled?: boolean;
  badge?: Markup;
}

/** A button inside a row, drawn with it. */
export function rowButton({ role, label, icon = role, hidden, disabled, badge }: RowButton): Markup {
  const state = `${hidden ? ' md-btn-hidden' : ''}${disabled ? ' md-btn-disabled' : ''}`;
  return html`<button type="button" class="ui-button ui-button-usual md-${role}-btn${state}"
    aria-disabled="${String(!!disabled)}" aria-label="${text(label)}"><span
    class="ui-icon md-${icon}-icon"></span>${badge}</button>`;
}
