/*
 * Puts two charts side by side, a pie of counts and stacked bars by day, each fed by its own
 * store. A chart's `settingsOf` turns the rows of its store into the settings to draw, and its
 * `textOf` puts a row into words. Both take their colours from the same table, so that a result
 * looks the same in either.
 */
import { getStore } from 'Mobile/store/getStore';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';
import './ChartContainer.css';

declare module 'framework/ui/ids' {
  interface Ids {
    chartcontainer: ChartContainer;
  }
}

interface Day {
  date: string;
  good: number;
  issue: number;
}

/**
 * The order of the keys matters: the pie matches colours to rows by position, so the rows of its
 * store have to come as good, issue, to do. The bars look their colours up by key.
 */
const COLORS = { good: '#69BD7B', issue: '#FF6700', toDo: '#ECC040' };

/** Where the first slice of the pie begins, in degrees from the top. */
const START = 224.4;

/** How far the crew is with the activities of an order, and what it did on which day. */
export class ChartContainer extends Container {
  constructor() {
    super({
      id: 'chartcontainer',
      cls: 'm-charts',
      layout: 'hbox',
      items: [
        {
          xtype: 'chart',
          itemId: 'piechart',
          flex: 1,
          store: getStore('ChartStore'),
          colors: Object.values(COLORS),
          textOf: ({ name }) => name,
          settingsOf: (rows) => {
            // A count of 0 stays in the data, which keeps the later colours in place, but is not
            // counted as a slice below: 5, 0, 0 gives a border of 0, and 5, 2, 0 one of 2.
            const data = rows.map(({ count }) => count);
            // The border of a lone slice would cut it.
            const borderWidth = data.filter(Boolean).length > 1 ? 2 : 0;
            return {
              type: 'pie',
              data: { datasets: [{ data, backgroundColor: Object.values(COLORS), borderWidth }] },
              options: { rotation: START },
            };
          },
        },
        {
          xtype: 'chart',
          itemId: 'barchart',
          flex: 1,
          store: getStore('BarChartStore'),
          // Both results count as completed: a day with 3 good and 1 issue is given as 4.
          textOf: ({ date, good, issue }: Day) => `${date}: ${filledText('ActivitiesCompleted', good + issue)}`,
          settingsOf: (days: readonly Day[]) => ({
            type: 'bar',
            data: {
              labels: days.map(({ date }) => date),
              datasets: (['good', 'issue'] as const).map((result) => ({
                data: days.map((day) => day[result]),
                backgroundColor: COLORS[result],
                maxBarThickness: 72,
              })),
            },
            options: {
              scales: {
                x: { stacked: true },
                y: {
                  stacked: true,
                  min: 0,
                  ticks: { precision: 0 },
                  title: { display: true, text: text('Completed') },
                },
              },
            },
          }),
        },
      ],
    });
  }
}
