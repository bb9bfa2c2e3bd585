import type { Button } from 'framework/ui/Button';
import type { Side } from 'framework/ui/Component';
import { Container, type ContainerConfig, type ContainerEvents } from 'framework/ui/Container';
import type { TitleBar } from 'framework/ui/TitleBar';
import './SlideOutDetailPanel.css';

declare module 'framework/ui/ids' {
  interface Ids {
    slideoutdetailbar: Button;
    slideoutdetailslidepanel: Container;
    slideoutdetailtoolbar: TitleBar;
    slideoutdetailpane: Container;
    blankform: Container;
  }
}

export interface SlideOutDetailPanelConfig extends ContainerConfig {
  /** What the bar says. */
  title?: string;
  /** The arrow on the bar while the details show, and while they don't. */
  expandedIconCls?: string;
  shrunkIconCls?: string;
  /** Without details not even the bar shows. */
  hideExpandableToolbarOnShrink?: boolean;
  /** Its share of the width while the details show. */
  expandedFlexWidth?: number;
}

const onOtherSide = (side: Side | undefined): Side => (side === 'left' ? 'right' : 'left');

/**
 * Stands beside a list or a map with the details of what is selected there, or shrinks to a bar. Whoever holds it puts
 * the details in, and decides when they show.
 */
export class SlideOutDetailPanel extends Container {
  declare readonly events: ContainerEvents<this> & {
    slideoutdetailbarpressed: [panel: SlideOutDetailPanel];
    slideoutdetailexpanded: [panel: SlideOutDetailPanel];
    slideoutdetailshrunk: [panel: SlideOutDetailPanel];
  };

  expandedIconCls: string;
  shrunkIconCls: string;
  hideExpandableToolbarOnShrink: boolean;
  expandedFlexWidth: number;
  readonly bar: Button;
  /** For what can be done with the thing whose details show. */
  readonly toolbar: TitleBar;
  /** For the details: a card beside the blank one. */
  readonly detailPane: Container;
  readonly #area: Container;
  #isExpanded = false;

  constructor(config: SlideOutDetailPanelConfig = {}) {
    super({ ...config, layout: 'fit' });
    this.addCls('m-map-act-detail-panel');
    this.expandedIconCls = config.expandedIconCls ?? '';
    this.shrunkIconCls = config.shrunkIconCls ?? '';
    this.hideExpandableToolbarOnShrink = config.hideExpandableToolbarOnShrink ?? false;
    this.expandedFlexWidth = config.expandedFlexWidth ?? 2;
    this.bar = this.add({
      xtype: 'button',
      itemId: 'slideoutdetailbar',
      cls: 'm-activityListBar',
      ui: 'primary',
      docked: onOtherSide(config.docked),
      text: config.title,
    });
    this.bar.on('tap', (_, tap) => {
      tap.stop();
      this.fire('slideoutdetailbarpressed', this);
    });
    this.#area = this.add({
      xtype: 'container',
      itemId: 'slideoutdetailslidepanel',
      layout: 'fit',
      items: [
        { xtype: 'titlebar', itemId: 'slideoutdetailtoolbar', docked: 'top' },
        {
          xtype: 'container',
          itemId: 'slideoutdetailpane',
          layout: 'card',
          items: [{ xtype: 'container', itemId: 'blankform' }],
        },
      ],
    });
    this.toolbar = this.#area.down('#slideoutdetailtoolbar')!;
    this.detailPane = this.#area.down('#slideoutdetailpane')!;
    this.#show(false);
  }

  get isExpanded(): boolean {
    return this.#isExpanded;
  }

  /** The bar always faces the rest of the screen. */
  override get docked(): Side | undefined {
    return super.docked;
  }
  override set docked(side: Side | undefined) {
    super.docked = side;
    this.bar.docked = onOtherSide(side);
  }

  expand(): void {
    this.#show(true);
    this.fire('slideoutdetailexpanded', this);
  }

  shrink(): void {
    this.#show(false);
    this.fire('slideoutdetailshrunk', this);
  }

  #show(isExpanded: boolean): void {
    this.#isExpanded = isExpanded;
    this.hidden = !isExpanded && this.hideExpandableToolbarOnShrink;
    this.#area.hidden = !isExpanded;
    this.bar.iconCls = isExpanded ? this.expandedIconCls : this.shrunkIconCls;
    this.bar.element.ariaExpanded = String(isExpanded);
    this.flex = isExpanded ? this.expandedFlexWidth : undefined;
  }
}
