import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  type ChartConfiguration,
  LinearScale,
  PieController,
} from 'chart.js';

Chart.register(PieController, ArcElement, BarController, BarElement, CategoryScale, LinearScale);

export type ChartSettings = ChartConfiguration<'pie'> | ChartConfiguration<'bar'>;

/** Draws on a canvas that nothing is drawn on. Texts look as the style sheet says of the canvas. */
export function drawChart(canvas: HTMLCanvasElement, settings: ChartSettings): Chart {
  const { color, fontFamily, fontSize } = getComputedStyle(canvas);
  Chart.defaults.color = color;
  Object.assign(Chart.defaults.font, { family: fontFamily, size: Number.parseFloat(fontSize) });
  // A finger that rests on it changes no colour.
  Object.assign(Chart.defaults, { animation: false, maintainAspectRatio: false, events: [] });
  return new Chart(canvas, settings);
}
