import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { html } from 'framework/ui/markup';
import { Root } from 'framework/ui/Root';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

test('a data view shows each record by a component of its own, three square cells a row', async () => {
  const store = new Store({ type: new RecordType({ name: 'Test.Photo', fields: [{ name: 'id' }] }) });
  store.add([{ id: 1 }, { id: 2 }, { id: 3 }, { id: 4 }]);
  const view = new Root().add({
    xtype: 'dataview',
    store,
    columns: 3,
    emptyText: 'No photos',
    item: { xtype: 'component', template: (data) => html`${data.id}` },
  });
  const texts = () => view.items.map((item) => item.element.textContent);
  const [first, , third, fourth] = view.items.map((item) => item.element.getBoundingClientRect());
  expect([third!.top, fourth!.left, Math.round(first!.height)]).toEqual([
    first!.top,
    first!.left,
    Math.round(first!.width),
  ]);

  const kept = view.items[3];
  const heard: unknown[] = [];
  view.on('itemtap', (_, index, item, record) => heard.push(index, item, record));
  store.remove([store.getAt(1)!, store.getAt(2)!]);
  store.insert(0, { id: 5 });
  store.first!.set('id', 6);
  await userEvent.click(kept!.element);
  expect([texts(), heard]).toEqual([
    ['6', '1', '4'],
    [2, kept, store.last],
  ]);
  store.removeAll();
  expect([texts(), view.element.textContent]).toEqual([[], 'No photos']);
});
