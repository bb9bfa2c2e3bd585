import type { Chart as Drawing } from 'chart.js';
import { followRecords } from 'framework/data/followRecords';
import type { StoreBase } from 'framework/data/StoreBase';
import { Component, type ComponentConfig } from 'framework/ui/Component';
import { html } from 'framework/ui/markup';
import type { ChartSettings } from './drawChart';
import { turnByHand } from './turnByHand';
import './Chart.css';

export interface ChartConfig extends ComponentConfig {
  store: StoreBase<any>;
  /** What is drawn of the rows. */
  settingsOf: (rows: readonly any[]) => ChartSettings;
  /** What a row says in words: for a pie its legend, and for screen readers. */
  textOf: (row: any) => string;
  /** The colours of a pie's rows. Without them the chart has axes. */
  colors?: readonly string[];
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    chart: typeof Chart;
  }
}

/** Draws the rows of a store, and follows them. What draws is loaded when the first chart comes into view. */
export class Chart extends Component {
  static override readonly xtype: string = 'chart';

  readonly #config: ChartConfig;
  readonly #canvas = document.createElement('canvas');
  readonly #rows = document.createElement('ul');
  #drawing: Drawing | undefined;

  constructor(config: ChartConfig) {
    super(config);
    this.#config = config;
    const frame = document.createElement('div');
    frame.className = 'm-chart-drawing';
    frame.append(this.#canvas);
    this.#canvas.ariaHidden = 'true';
    this.#rows.className = 'm-chart-rows';
    this.element.append(this.#rows, frame);
    this.element.classList.add('m-chart', config.colors ? 'm-chart-turns' : 'm-chart-has-axes');
    if (config.colors) turnByHand(this.#canvas, () => this.#drawing);
    this.keepUntilEnd(followRecords(config.store, () => this.#draw()));
    this.on('painted', () => this.#draw());
    this.#draw();
  }

  override destroy(): void {
    this.#drawing?.destroy();
    super.destroy();
  }

  async #draw(): Promise<void> {
    const { store, settingsOf, textOf, colors = [] } = this.#config;
    const rowsNow = () => store.records.map(({ data }) => data);
    this.#rows.innerHTML = html`${rowsNow().map(
      (row, index) => html`<li style="--row-color: ${colors[index]}">${textOf(row)}</li>`,
    )}`.source;
    if (!this.isVisible) return;
    const { drawChart } = await import('./drawChart');
    if (this.isDestroyed) return;
    this.#drawing?.destroy();
    this.#drawing = drawChart(this.#canvas, settingsOf(rowsNow()));
  }
}
