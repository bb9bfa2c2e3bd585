/*
 * A modal panel with a title bar and a list over a store of its own. `fill` replaces title and
 * rows together, and `drawRow` turns each record into markup.
 */
import type { NavMenuData } from 'Mobile/model/NavMenuModel';
import { NavMenuStore } from 'Mobile/store/NavMenuStore';
import { html, type Markup } from 'framework/ui/markup';
import { Panel } from 'framework/ui/Panel';
import './NavMenu.css';

/**
 * A row with an `iconCls` is drawn as a header, one without as content. `badgeText` shows only if
 * there is a `badgeCls` too.
 */
function drawRow({ text, iconCls, badgeCls, badgeText, group }: NavMenuData): Markup {
  const kind = iconCls ? 'tov-accordionHeader' : 'tov-accordionContent';
  const badge = badgeCls && html`<span class="${badgeCls}">${badgeText}</span>`;
  return html`<div class="${kind} ${group && 'tov-menu-group'}"><span class="ui-icon ${iconCls}"></span>${text}${badge}</div>`;
}

/** The menu beside the tablet's rail of buttons. Whoever opens it fills it. */
export class NavMenu extends Panel {
  constructor() {
    super({
      id: 'menu',
      cls: 'tov-menu',
      width: 320,
      layout: 'fit',
      modal: true,
      hideOnMaskTap: true,
      items: [
        { xtype: 'titlebar', id: 'menutitle', cls: 'tov-titleBar', docked: 'top', pack: 'start' },
        {
          xtype: 'list',
          id: 'menulist',
          selectable: false,
          store: new NavMenuStore(),
          rowTemplate: drawRow,
        },
      ],
    });
  }

  /**
   * The old rows go first, or they would stay above the new ones. The copy is needed because
   * `rows` is read-only; an empty array leaves an empty menu.
   */
  fill(title: string, rows: readonly Partial<NavMenuData>[]): void {
    this.down('titlebar')!.title = title;
    const store = this.down('list')!.store as NavMenuStore;
    store.removeAll();
    store.add([...rows]);
  }
}
