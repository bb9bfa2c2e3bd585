import { text } from 'Morlan/mobile/common/Localization';
import { html, type Markup } from 'framework/ui/markup';

interface RowButton {
  /** The classes by which whoever listens to taps on the list knows it begin with `md-` and this. */
  role: string;
  /** The key of its name, which only screen readers say. */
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
