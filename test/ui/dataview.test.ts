/*
 * Changes a store beneath a data view and checks that components follow their records and that the
 * empty text appears at the end.
 */
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { html } from 'framework/ui/markup';
import { Root } from 'framework/ui/Root';
import { expect, test } from 'vitest';

test('a data view shows each record by a component of its own', async () => {
  const store = new Store({ type: new RecordType({ name: 'Test.Photo', fields: [{ name: 'id' }] }) });
  store.add([{ id: 1 }, { id: 2 }, { id: 3 }, { id: 4 }]);
  const view = new Root().add({
    xtype: 'dataview',
    store,
    emptyText: 'No photos',
    item: { xtype: 'component', template: (data) => html`${data.id}` },
  });
  const texts = () => view.items.map((item) => item.element.textContent);

  const kept = view.items[3];
  // The ids go from 1, 2, 3, 4 to 1, 4, then 5, 1, 4, then 6, 1, 4. The last component must be the
  // one made for record 4 at the start.
  store.remove([store.getAt(1)!, store.getAt(2)!]);
  store.insert(0, { id: 5 });
  store.first!.set('id', 6);
  expect([texts(), view.items[2]]).toEqual([['6', '1', '4'], kept]);
  store.removeAll();
  expect([texts(), view.element.textContent]).toEqual([[], 'No photos']);
});
