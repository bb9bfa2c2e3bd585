import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { List, type RowTemplate } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import { Root } from 'framework/ui/Root';

const COUNT = 1500;
/** In milliseconds, and in pixels a millisecond: 1500 rows in ten seconds. */
const SCROLL_TIME = 1500;
const SPEED = 15;
const STRETCH = 150;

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

function drawByHand(): HTMLElement {
  const all = document.createElement('div');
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
}

async function paintFirst() {
  let list!: List;
  const ours = time(() => {
    list = show();
    return list.element;
  });
  list.destroy();
  let all!: HTMLElement;
  const plain = time(() => {
    all = drawByHand();
    return all;
  });
  all.remove();
  return { ours, plain };
}

/** Scrolls on from where an element was after so many milliseconds, and gives the longest frame. */
async function scrollOn(element: HTMLElement, before: number): Promise<number> {
  const start = await new Promise<number>(requestAnimationFrame);
  let longest = 0;
  for (let last = start; last - start < STRETCH; ) {
    element.scrollTop = (before + last - start) * SPEED;
    const now = await new Promise<number>(requestAnimationFrame);
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
}

/** The two take turns, so that whatever else the machine does holds up both. Gives the sums of the longest frames. */
async function scroll() {
  const list = show();
  const all = drawByHand();
  all.className = 'ui-scroll';
  // The first drawing isn't part of it.
  for (let count = 0; count < 3; count++) await new Promise(requestAnimationFrame);
  let ours = 0;
  let plain = 0;
  for (let before = 0; before < SCROLL_TIME; before += STRETCH) {
    ours += await scrollOn(list.element, before);
    plain += await scrollOn(all, before);
  }
  list.destroy();
  all.remove();
  return { ours, plain };
}

export const listBenchmarks = [
  { name: `grouped list of ${COUNT} rows, first paint against drawing all rows`, limit: 0.2, run: paintFirst },
  // On a busy machine few runs vary too much.
  { name: 'the same scrolled, longest frames against those of all rows drawn', limit: 2, runs: 15, run: scroll },
];
