/*
 * Builds a page of lists over three stores of made-up orders: a long grouped list with buttons
 * that change it, a list that loads further pages, and a grid and a data view that share one
 * store. The stores are filled when the module loads, and items only makes the components over
 * them. One counter numbers the orders of all stores, so ids don't repeat between them.
 */
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import type { ItemConfig } from 'framework/ui/factory';
import { Grid } from 'framework/ui/Grid';
import { List } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import { button, row } from './parts';
import type { Section } from './section';
import './lists.css';

const WORK = ['Meter exchange', 'Leaning pole after the storm, two spans affected', 'Streetlight out', 'New service'];
const STREETS = ['Mill Lane', 'Harbour Road', 'Station Square', 'Old Quarry Way'];

/**
 * Only id is declared. The templates, the grouper and the grid columns also use work, place and
 * hour, which makeOrder supplies.
 */
const orderType = new RecordType({ name: 'Gallery.Order', fields: [{ name: 'id', type: 'string' }] });
let number = 4100;

/**
 * Each call uses up a number, and the number picks the rest. The first call makes W-4101: 4101 % 4
 * is 1, the leaning pole, and the place is 51 Mill Lane, from 4101 % 90 and 4101 % 3.
 */
function makeOrder(hour = 8) {
  number++;
  const work = WORK[number % 4];
  return { id: `W-${number}`, work, place: `${number % 90} ${STREETS[number % 3]}`, hour };
}

/**
 * Hour 8 gives the group '08:00 - 10:00'. The end needs no padding, since no order here starts
 * before 8.
 */
const orders = new Store({
  type: orderType,
  grouper: { group: ({ data }) => `${String(data.hour).padStart(2, '0')}:00 - ${data.hour + 2}:00` },
});
// The hours 8, 10, 12, 14 and 16 take turns, so each of the five groups gets 300 orders, though
// neighbours in this array belong to different groups.
orders.add(Array.from({ length: 1500 }, (_, index) => makeOrder(8 + 2 * (index % 5))));

const pages = new Store({ type: orderType });
// Twenty orders are added at the start, so two loads of twenty reach this total.
pages.totalCount = 60;
pages.pageLoader = async () => {
  // The delay of 600 ms leaves time to see the list while it is loading.
  await new Promise((done) => setTimeout(done, 600));
  return Array.from({ length: 20 }, () => makeOrder());
};
pages.add(Array.from({ length: 20 }, () => makeOrder()));

const photos = new Store({ type: orderType });
photos.add(Array.from({ length: 5 }, () => makeOrder()));

const drawOrder = (data: any) => html`<b>${data.id}</b> ${data.work}<br>${data.place}`;

const drawWithButtons = (data: any) =>
  html`${drawOrder(data)}<div class="gallery-row"><button class="ui-button ui-button-secondary">Good</button><button class="ui-button ui-button-secondary">Issue</button></div>`;

function orderList(): List {
  const list = new List({
    store: orders,
    rowTemplate: drawOrder,
    grouped: true,
    pullRefresh: true,
    disclosure: true,
    height: 460,
  });
  // The new order has the default hour 8, so it belongs to the group '08:00 - 10:00'.
  list.on('latestfetched', () => orders.insert(0, makeOrder()));
  return list;
}

function changes(list: List): ItemConfig {
  // The selection is looked up at the tap, not when the button is made. Without a selected record,
  // the tap does nothing.
  const withSelected = (change: (record: DataRecord) => void) => () => list.selected && change(list.selected);
  return row(
    button('New order', () => orders.insert(0, makeOrder())),
    button('Groups', () => {
      list.grouped = !list.grouped;
    }),
    button(
      'Finish',
      withSelected(async (record) => {
        // The record has to stay in the store until its row has left, or there would be no row to
        // animate. It was passed in at the tap, so a selection made meanwhile doesn't change which
        // order is removed.
        await list.playExit(record, 'slide');
        orders.remove(record);
      }),
    ),
    button('Find last', () => list.highlight(orders.last!, 'gallery-found')),
  );
}

export const lists: Section = {
  name: 'lists',
  title: 'Lists',
  items: () => {
    // The buttons in changes need the very list that is shown, so it is made once and used in both
    // places.
    const list = orderList();
    return [
      {
        xtype: 'container',
        cls: 'gallery-lists',
        items: [
          { xtype: 'container', items: [list, changes(list)] },
          {
            xtype: 'list',
            store: pages,
            rowTemplate: drawWithButtons,
            loadMoreText: 'Load More',
            autoPaging: true,
            height: 460,
          },
          {
            xtype: 'container',
            items: [
              { xtype: 'list', emptyText: 'No Emergency Jobs' },
              new Grid({
                store: photos,
                height: 260,
                columns: [
                  { field: 'id', text: 'Number', width: 100 },
                  { field: 'work', text: 'Work', width: 120 },
                  { field: 'place', text: 'Place', width: 120 },
                ],
              }),
              {
                xtype: 'dataview',
                cls: 'gallery-row',
                store: photos,
                item: { xtype: 'button', template: (data) => html`${data.id}` },
              },
            ],
          },
        ],
      },
    ];
  },
};
