import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { List, type RowTemplate } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import { Root } from 'framework/ui/Root';

const COUNT = 1500;
const SCROLL_TIME = 10_000;
const LONGEST_FRAME = 50;

const rowTemplate: RowTemplate = (data) =>
  html`<b>${data.id}</b> ${data.town}<p>${data.notes}</p><button class="ui-button">Good</button>`;

const rows = Array.from({ length: COUNT }, (_, index) => ({
  id: index,
  town: `Town ${Math.floor(index / 20)}`,
  notes: 'Three poles lean towards the road. '.repeat(index % 7),
}));
const store = new Store({
  type: new RecordType({ name: 'Bench.Row', fields: [{ name: 'id' }, { name: 'town' }, { name: 'notes' }] }),
  grouper: { group: ({ data }) => data.town },
});
store.add(rows);

let root: Root | undefined;

function show(): List {
  root ??= new Root();
  return root.add(new List({ store, rowTemplate, grouped: true }));
}

/** The time until the element stands on the page, laid out. */
function time(draw: () => HTMLElement): number {
  const start = performance.now();
  const element = draw();
  element.getBoundingClientRect();
  const duration = performance.now() - start;
  return duration;
}

async function paintFirst() {
  let list!: List;
  const ours = time(() => {
    list = show();
    return list.element;
  });
  list.destroy();
  const all = document.createElement('div');
  const plain = time(() => {
    for (const { key, records } of store.groups) {
      const header = document.createElement('h3');
      header.textContent = key;
      all.append(header);
      for (const record of records) {
        const row = document.createElement('div');
        row.className = 'ui-list-cell';
        row.innerHTML = rowTemplate(record.data, record).source;
        all.append(row);
      }
    }
    root!.element.append(all);
    return all;
  });
  all.remove();
  return { ours, plain };
}

/** Gives the longest frame for `ours` and the longest that may be for `plain`. */
async function scrollThrough() {
  const list = show();
  const { element } = list;
  const start = await new Promise<number>(requestAnimationFrame);
  let longest = 0;
  for (let last = start; last - start < SCROLL_TIME; ) {
    element.scrollTop = ((last - start) / SCROLL_TIME) * (element.scrollHeight - element.clientHeight);
    const now = await new Promise<number>(requestAnimationFrame);
    longest = Math.max(longest, now - last);
    last = now;
  }
  list.destroy();
  return { ours: longest, plain: LONGEST_FRAME };
}

export const listBenchmarks = [
  { name: `grouped list of ${COUNT} rows, first paint against drawing all rows`, limit: 0.2, run: paintFirst },
  { name: 'the same scrolled end to end in 10 s, longest frame against 50 ms', limit: 1, run: scrollThrough },
];
