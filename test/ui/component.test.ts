/*
 * Drives the components of the framework in a real browser and checks what handlers hear, what
 * lookups find and what the page shows. The tests hang their components into one shared root,
 * which is emptied after each of them. Handlers write into the shared list that is cleared before
 * each test, so an expected list states the order and the number of events at once. Where an
 * effect comes with a later frame, a test waits for a painting or polls; the other expectations
 * hold as soon as the call returns.
 */
import { RecordType } from 'framework/data/RecordType';
import { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import { create, type ItemConfig } from 'framework/ui/factory';
import { html } from 'framework/ui/markup';
import { Panel } from 'framework/ui/Panel';
import { Root } from 'framework/ui/Root';
import { find, findAll, findById } from 'framework/ui/registry';
import { TextField } from 'framework/ui/TextField';
import { wire } from 'framework/ui/wiring';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { touch } from '../support/finger';
import { expectError } from '../support/setup';

let root: Root;
const heard: string[] = [];
/**
 * Gives back a handler, so the text is pushed when the event fires and not when the handler is
 * registered.
 */
const note = (text: string) => () => heard.push(text);
/**
 * At 2000 pixels it overflows the containers that hold it, which gives them something to scroll.
 */
const TALL = { xtype: 'component', height: 2000 } as const;
/**
 * Resolves for a component that is already showing too, because a listener that comes late is told
 * of one painting of its own. Without that, waiting on the root, which stays visible, would hang.
 */
const nextPainting = (component: Component) => new Promise((done) => component.once('painted', done));

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  heard.length = 0;
});
// Destroying matters here: a component that is merely removed is still found by its id, and ids
// such as "late" are used by more than one test.
afterEach(() => root.removeAll({ destroy: true }));

describe('a component', () => {
  test('is found by id, item id, type, class and place, also while no container holds it', () => {
    const pane = root.add({
      xtype: 'container',
      id: 'pane',
      items: [
        { xtype: 'button', itemId: 'go', cls: 'm-go' },
        { xtype: 'container', items: [{ xtype: 'button', itemId: 'go', id: 'inner' }] },
      ],
    });
    const found = (selector: string) => findAll(selector);
    const inner = findById('inner');
    // An item id need not be unique, so the selector yields both buttons, in the order of the
    // tree. The nested one bears an id as well and answers to either.
    expect(found('#go')).toEqual([pane.items[0], inner]);
    // The sign for a direct child leaves out the second button, whose parent is the nameless
    // container between.
    expect(found('#pane > #go')).toEqual([pane.items[0]]);
    expect(found('#pane > container > button')).toEqual([inner]);
    expect(found('button.m-go')).toEqual([pane.items[0]]);
    expect(pane.down(String('#inner'))).toBe(inner);
    root.remove(pane);
    // Removal alone keeps the component and all below it in the registry. Destroying the pane then
    // takes the nested button out too, though nobody destroyed that one directly.
    expect(findById('pane')).toBe(pane);
    pane.destroy();
    expect(findById('inner')).toBeUndefined();
  });

  test('is found by a name with a blank in it, and by whatever is around it', () => {
    root
      .add({ xtype: 'container', cls: 'm-a' })
      .add({ xtype: 'container', cls: 'm-b' })
      .add({ xtype: 'container', cls: 'm-b' })
      .add({ xtype: 'textfield', name: 'Job Code', id: 'code' });
    const code = findById('code');
    // The parents from the field outwards are m-b, m-b and m-a. The nearest m-b is no child of
    // m-a, so the search has to go on to the outer m-b before the second selector matches. The
    // third fails because the field's own parent is an m-b.
    const found = ['[name=Job Code]', '.m-a > .m-b #code', '.m-a > #code'].map((selector) => find(selector));
    expect(found).toEqual([code, code, undefined]);
  });

  test('is found in its own container first in the order of the page, whatever bears the same name elsewhere', () => {
    const makePage = () => ({
      xtype: 'container' as const,
      items: [
        { xtype: 'container', items: [{ xtype: 'textfield', name: 'JobCode', itemId: 'code' }] },
        { xtype: 'textfield', name: 'JobCode', itemId: 'code' },
      ] as ItemConfig[],
    });
    // Both pages hold the same names, so a lookup that strayed out of the second page would come
    // back with a field of the first.
    const pages = [makePage(), makePage()].map((page) => root.add(page));
    const [inner, outer] = pages[1]!.items;
    // Moves an item that is there already to the front. The lookups below must follow the present
    // order of the items, not the order in which they were made: before this line the nested field
    // came first.
    pages[1]!.insert(0, outer!);
    expect(pages[1]!.down('[name=JobCode]')).toBe(outer);
    expect(pages[1]!.down('#code' as string)).toBe(outer);
    expect(inner!.down('#code' as string)).toBe((inner as Container).items[0]);
    // The field itself bears this item id, but a search downwards leaves out the component that it
    // starts from.
    expect(outer!.down('#code' as string)).toBeUndefined();
  });

  test('owns what it makes for itself: found, seen, tapped, moved and destroyed with it', async () => {
    class Scanner extends TextField {
      /**
       * What is owned is a part and not an item: own hands the component back, makes the scanner
       * its parent and ties its visibility and its end to the scanner's.
       */
      readonly button = this.own(new Button({ itemId: 'scan', text: 'Scan' }));
      readonly picker = this.own(new Panel({ itemId: 'picker', modal: true, width: 100, height: 100 }));
    }
    const scanner = new Scanner({ name: 'Meter' });
    scanner.button.on('initialize', note('initialize'));
    scanner.on('tap', note('tap'));
    const form = root.add({ xtype: 'formpanel', hidden: true, items: [scanner] });
    // Shown while the form around it is hidden, the picker is not visible yet. The call still
    // counts: form.show() below brings the picker up without another one.
    scanner.picker.show();
    const { button, picker } = scanner;
    expect([form.down('#scan' as string), button.parent, button.isVisible, picker.isVisible]).toEqual([
      button,
      scanner,
      false,
      false,
    ]);
    form.show();
    expect([button.isVisible, picker.isVisible, form.fields]).toEqual([true, true, [scanner]]);
    // Owning the same button again moves it into the given element and to the end of the parts,
    // hence picker before button. It must not be initialized a second time, which the list of
    // events below confirms.
    scanner.own(button, scanner.input.parentElement!);
    expect(scanner.parts).toEqual([picker, button]);
    // The picker is modal, so it is put away first to keep it from standing between the click and
    // the button. The tap on the button then reaches the scanner as its owner.
    picker.hide();
    await userEvent.click(button.element);
    expect(heard).toEqual(['initialize', 'tap']);
    form.destroy();
    expect([button.isDestroyed, picker.isDestroyed, ...['#scan', '#picker'].map((selector) => find(selector))]).toEqual(
      [true, true, undefined, undefined],
    );
  });

  test('tells handlers wired before it existed, and says initialize once, with its tree around it', () => {
    // No component matches these selectors yet. Each call returns the function that ends its
    // wiring, which the test has to call itself at the end.
    const release = [
      wire('#outer #late', 'initialize', note('initialize')),
      wire('#outer #late', 'hide', note('hide')),
    ];
    const inner: Container = create({ xtype: 'container', items: [{ xtype: 'button', id: 'late' }] });
    // The button exists by now but is in no tree that matches the selector, so neither handler has
    // anything to tell.
    expect(heard).toEqual([]);
    const outer = root.add({ xtype: 'container', id: 'outer' });
    outer.add(inner);
    // Leaves the matching tree and returns to it. Initialize is not said again, while the wiring
    // for hide still works after the round trip.
    root.add(inner);
    outer.add(inner);
    findById('late')!.hide();
    expect(heard).toEqual(['initialize', 'hide']);
    for (const stop of release) stop();
  });

  test('is painted each time it becomes visible, and once more for who comes late', async () => {
    const box = root.add({ xtype: 'container', hidden: true, items: [{ xtype: 'label', id: 'word', text: 'a' }] });
    const word = findById('word')!;
    word.on('painted', note('painted'));
    box.show();
    await nextPainting(word);
    box.hide();
    // Waits on the root because the label is hidden now and would not be painted until it is shown
    // again.
    await nextPainting(root);
    box.show();
    await nextPainting(word);
    // Nothing has changed since the last painting, so this resolves by the extra one for a late
    // listener. That one goes to the newcomer alone: the handler registered at the start has heard
    // two, one for each show.
    await nextPainting(word);
    expect(heard).toEqual(['painted', 'painted']);
  });

  test('tells handlers that are wired while it shows when it is painted and has another size', async () => {
    const late = root.add({ xtype: 'label', id: 'late', text: 'a' });
    await nextPainting(root);
    const release = ['painted', 'resize'].map((event) => wire('#late', event, note(event)));
    // Compared as sets, since neither the order of the first two events nor their number is laid
    // down.
    await expect.poll(() => new Set(heard)).toEqual(new Set(['painted', 'resize']));
    heard.length = 0;
    late.height = 200;
    // A new height alone counts as a resize and not as another painting.
    await expect.poll(() => heard).toEqual(['resize']);
    for (const stop of release) stop();
  });

  test('that is destroyed says so once, whoever destroys it again, and takes nothing any more', () => {
    const carousel = root.add({ xtype: 'carousel', items: [{ xtype: 'label' }, { xtype: 'label' }] });
    const pages = [...carousel.items];
    // Listens on the carousel and on both pages, so that a page coming to the front while the
    // others are being destroyed would show up in the list.
    for (const event of ['show', 'activate', 'activeitemchange'] as const) {
      for (const one of [carousel, ...pages] as Container[]) one.on(event, note(event));
    }
    // Destroying a page calls back into the carousel that is just being destroyed, and the
    // carousel's own handler below does the same. Both calls must do nothing, or the event would
    // be told twice or the calls would go round in circles.
    pages[1]!.on('destroy', () => carousel.destroy());
    carousel.on('destroy', () => {
      heard.push('destroy');
      carousel.destroy();
    });
    carousel.destroy();
    expect(heard).toEqual(['destroy']);

    const record = new RecordType({ name: 'Test.Plain', fields: [] }).create();
    // From here on the destroyed carousel is offered a record, a living component and a config. It
    // must not hold the record, must leave the label with the root, and must leave nothing
    // registered for the config.
    carousel.record = record;
    const living = root.add({ xtype: 'label' });
    carousel.add(living, { xtype: 'label', id: 'stillborn' });
    carousel.activeItem = living;
    expect([record.isHeldBy(carousel), living.parent, findById('stillborn')]).toEqual([false, root, undefined]);
  });

  test('shows texts as text and template values escaped', () => {
    const label = root.add({ xtype: 'label', text: '<b>5 < 6</b><br>next' });
    // In a plain text the tags for bold come out as characters, while the line break stays a real
    // element.
    expect(label.element.innerHTML).toBe('&lt;b&gt;5 &lt; 6&lt;/b&gt;<br>next');
    const drawn = root.add({
      xtype: 'component',
      // The value goes into an attribute and into the content. Its quote would end the attribute
      // early and its angle bracket would open a tag if either were written unescaped; read back
      // from the DOM, both are the original text.
      template: (d) => html`<i title="${d.a}">${d.a}</i>`,
      data: { a: '"<' },
    });
    expect(drawn.element.querySelector('i')!.title).toBe('"<');
    expect(drawn.element.textContent).toBe('"<');
  });

  test('of an unknown type is logged and keeps its items or shows its field', () => {
    // The cast gets the unknown type past the compiler. With items the result still works as a
    // container that can be searched; with a name and a value, as below, it shows the value as
    // text.
    const stranger = root.add({ xtype: 'stranger', items: [{ xtype: 'button', id: 'kept' }] } as never) as Container;
    expect(stranger.down('button')).toBeInstanceOf(Button);
    const field = create({ xtype: 'stranger', name: 'JobCode', value: 'R&D' } as never);
    expect(field.element.textContent).toBe('R&D');
  });

  test('takes one item for a list of one, a list of classes, and an unknown layout for none', () => {
    // Three lenient readings at once: a single item without a list, a class entry that holds two
    // names and is split at the blank, and a layout of no known type. The filter below sets aside
    // the classes that the framework adds.
    const box = root.add({
      xtype: 'container',
      cls: ['m-page', 'm-first m-wide'],
      layout: { type: 'rows' } as never,
      items: { xtype: 'button', text: 'Only' },
    });
    expect([box.items.length, [...box.element.classList].filter((name) => name.startsWith('m-'))]).toEqual([
      1,
      ['m-page', 'm-first', 'm-wide'],
    ]);
  });

  test('that fails to be made is stood in for, leaves nothing behind, and the rest of the form is there', () => {
    // Two configs are broken on purpose: the fieldset has an align of the wrong shape and a null
    // among its items, and the DOM throws when the length limit of an input is set to a negative
    // number. The fields must still be listed under their names and in their order.
    const form = root.add({
      xtype: 'formpanel',
      items: [
        { xtype: 'textfield', name: 'Meter' },
        {
          xtype: 'fieldset',
          id: 'visit',
          align: { type: 'center' } as never,
          items: [{ xtype: 'textfield', id: 'street', name: 'Street' }, null as never],
        },
        { xtype: 'numberfield', name: 'Reading', maxLength: -1 },
      ],
    });
    expectError("fieldset can't be made");
    expectError("numberfield can't be made");
    expect(form.fields.map(({ name }) => name)).toEqual(['Meter', 'Street', 'Reading']);
    for (const selector of ['#visit', '#street', '[name=Reading]']) {
      // Exactly one match, the same that the form finds, means that no half-made component was
      // left in the registry beside its replacement.
      expect(findAll(selector), selector).toEqual([form.down(selector)]);
    }
  });
});

describe('a tap', () => {
  test('goes from the innermost component outwards until one stops it', async () => {
    const outer = root.add({
      xtype: 'container',
      items: [
        { xtype: 'button', id: 'first', text: 'First' },
        { xtype: 'button', id: 'second', text: 'Second' },
        { xtype: 'button', id: 'off', text: 'Off', disabled: true },
      ],
    });
    outer.on('tap', note('outer'));
    findById('first')!.on('tap', note('first'));
    findById('second')!.on('tap', (_, tap) => tap.stop());
    findById('off')!.on('tap', note('off'));
    await userEvent.click(findById('first')!.element);
    await userEvent.click(findById('second')!.element);
    // Forcing the click skips the wait for the button to become enabled, which would run into a
    // timeout. Neither the button nor the container around it may hear a tap.
    await userEvent.click(findById('off')!.element, { force: true });
    findById('first')!.element.focus();
    // The browser turns Enter on a focused button into a click, so this counts as a second tap on
    // the first button and accounts for the second pair in the list.
    await userEvent.keyboard('{Enter}');
    expect(heard).toEqual(['first', 'outer', 'first', 'outer']);
  });

  test('on a link opens web pages in another tab, and leaves all else to the device', () => {
    const targets = ['https://crew.example/', 'tel:112'].map((href) => {
      const { element } = root.add({ xtype: 'component', template: () => html`<a href="${href}">Link</a>`, data: {} });
      const link = element.querySelector('a')!;
      // Keeps the click from leaving the test page or opening another one. The target is read
      // after the click, so it counts even if it is set only while the click is being handled.
      link.addEventListener('click', (event) => event.preventDefault());
      link.click();
      return link.target;
    });
    expect(targets).toEqual(['_blank', '']);
  });

  test('means what the finger came down on, should that move from under it when a field is left', async () => {
    const page = root.add({ xtype: 'container' });
    const field = page.add({ xtype: 'textfield', label: 'Above' });
    const toggle = page.add({ xtype: 'togglefield', label: 'Below' });
    // Pressing on the toggle takes the focus from the field, which then hides, so the toggle moves
    // up while the finger is still down and the release lands on another spot.
    field.on('blur', () => field.hide());
    const values: boolean[] = [];
    // Once on the switch itself and once on its label. Each must turn it exactly once, from false
    // to true and back, and the field is shown again first because the round before has hidden it.
    for (const target of ['input', 'label']) {
      field.show();
      field.focus();
      await userEvent.click(toggle.element.querySelector(target)!);
      values.push(toggle.value);
    }
    expect(values).toEqual([true, false]);
  });

  test('ends on the text nodes that it can have begun on, whatever they say by then', () => {
    const button = root.add({ xtype: 'button', text: 'Send', badgeText: 2 });
    const nodes = () => Array.from(button.element.children, ({ firstChild }) => firstChild!);
    const before = nodes();
    Object.assign(button, { text: 'Send again', badgeText: 3 });
    // The comparison by identity is the point: a changed text is written into the node that is
    // there. Were the node replaced, a tap that began on it would end on another one.
    expect(nodes().map((node, index) => [node.textContent, node === before[index]])).toEqual([
      ['Send again', true],
      ['3', true],
    ]);
  });

  test.each([
    ['is drawn anew', (button: Button) => (button.text = html`<b>Above</b>`), ['above']],
    ['goes', (button: Button) => button.hide(), []],
  ])('means the button that the finger came down on, also if that %s meanwhile', async (_, change, expected) => {
    // They fill the screen, one over the other.
    root.add({ xtype: 'button', text: 'Below' }).on('tap', note('below'));
    const above = root.add({ xtype: 'button' });
    above.text = html`<b>Above</b>`;
    above.on('tap', note('above'));
    // Set up before the touch so that the click can't be missed. A capturing listener on the
    // window runs ahead of the handlers further in, so the timeout lets those finish before the
    // list is compared.
    const clicked = new Promise((done) =>
      addEventListener('click', () => setTimeout(done), { capture: true, once: true }),
    );
    await touch(above.element, 'Start', { x: 0, y: 0 });
    change(above);
    // The finger is lifted on the root because the upper button may be hidden by now. The lower
    // one then lies bare under the same spot and still must not hear a tap.
    await touch(root.element, 'End');
    await clicked;
    expect(heard).toEqual(expected);
  });

  test.each([
    [10, ['tap']],
    [13, []],
  ])('may move, by %i pixels', (distance, expected) => {
    const { element } = root.add({ xtype: 'button', text: 'Move' });
    findAll('button')[0]!.on('tap', note('tap'));
    // The height stays at 5, so the way is horizontal alone: from 5 to 15 is still a tap, from 5
    // to 18 is none. A detail of 1 is what a pointer's click carries, whereas one from the
    // keyboard has 0.
    const at = (clientX: number) => ({ bubbles: true, clientX, clientY: 5, detail: 1 });
    element.dispatchEvent(new PointerEvent('pointerdown', at(5)));
    element.dispatchEvent(new PointerEvent('pointermove', at(5 + distance)));
    element.dispatchEvent(new MouseEvent('click', at(5 + distance)));
    expect(heard).toEqual(expected);
  });
});

describe('a container', () => {
  test('shows one card and says which', () => {
    const cards: Container = create({
      xtype: 'container',
      layout: 'card',
      items: [
        { xtype: 'label', text: 'a' },
        { xtype: 'label', text: 'b' },
      ],
    });
    root.add(cards);
    const [a, b] = cards.items as [Component, Component];
    cards.on('activeitemchange', (_, item, previous) => heard.push(`${previous === a}-${item === b}`));
    b.on('activate', note('activate'));
    cards.activate(b, { type: 'slide' });
    // The state and the events are settled as soon as the call returns, although the slide has
    // just begun. The card hears of its activation before the container reports the change.
    expect([a.isVisible, b.isVisible, heard]).toEqual([false, true, ['activate', 'true-true']]);
    b.hide();
    // Naming the card that was hidden by hand brings it back into view.
    cards.activeItem = b;
    expect(b.isVisible).toBe(true);
    const box = root.add({ xtype: 'container' });
    // A component has one parent, so adding it here takes it out of the cards, and the remaining
    // card moves up.
    box.add(b);
    expect([cards.activeItem, a.isVisible, b.isVisible]).toEqual([a, true, true]);
  });

  describe('with cards', () => {
    const EVENTS = ['show', 'hide', 'activate', 'deactivate'] as const;
    let cards: Container;

    // The listeners are attached before the card joins a container, so its first events are heard
    // as well. Its name is also its text, from which the change handler below reads it back.
    const makeCard = (name: string, hidden = false) => {
      const card = create({ xtype: 'button', text: name, hidden });
      for (const event of EVENTS) card.on(event, () => heard.push(`${name} ${event}`));
      return card;
    };
    beforeEach(() => {
      cards = root.add({ xtype: 'container', layout: 'card' });
      cards.on('activeitemchange', (_, item, previous) => {
        const name = (card?: Component) => (card ? card.element.textContent : 'none');
        heard.push(`${name(previous)} to ${name(item)}`);
      });
    });

    test('tells each that comes to the front or ceases to be there, the first and the last too', () => {
      const [a, b] = [makeCard('a'), makeCard('b')];
      // The card is in no container yet, so making it the active one adds it too. The splice that
      // follows returns the events and empties the list, so each expectation covers just the steps
      // since the one before.
      cards.activeItem = a;
      expect(heard.splice(0)).toEqual(['a show', 'a activate', 'none to a']);
      cards.add(b);
      cards.remove(a);
      expect(heard.splice(0)).toEqual(['b show', 'a deactivate', 'b activate', 'a to b']);
      // No card is in front after this, but the last one stays inside, hidden.
      cards.activeItem = undefined;
      expect([heard, b.isVisible]).toEqual([['b hide', 'b deactivate', 'b to none'], false]);
    });

    test('shows the one that a listener chooses meanwhile, and tells one change after the other', () => {
      const [a, b, c] = [makeCard('a'), makeCard('b'), makeCard('c')];
      cards.add(a, b, c);
      heard.length = 0;
      // The listener steps in while the change from a to b is under way. The cards are switched to
      // c at once, but the events wait their turn: all five for a to b come first, then all five
      // for b to c.
      a.once('hide', () => {
        cards.activeItem = c;
        expect([a, b, c].map((card) => card.isVisible)).toEqual([false, false, true]);
      });
      cards.activeItem = b;
      const change = (from: string, to: string) => [
        `${from} hide`,
        `${to} show`,
        `${from} deactivate`,
        `${to} activate`,
        `${from} to ${to}`,
      ];
      expect(heard).toEqual([...change('a', 'b'), ...change('b', 'c')]);
    });

    test('takes others in their place at once: the first of them alone shows, also if it did before', () => {
      const [a, b, c, d] = [makeCard('a'), makeCard('b'), makeCard('c'), makeCard('d', true)];
      const bar = cards.add({ xtype: 'toolbar', docked: 'top' });
      cards.add(a, b, c);
      heard.length = 0;
      // Counts the items at the moment the old card is told: the toolbar, d and b, so the new set
      // is complete before anyone hears of it.
      a.once('deactivate', () => heard.push(`${cards.items.length} items`));
      cards.replaceCards([d, b]);
      expect(heard.splice(0)).toEqual(['d show', 'a deactivate', '3 items', 'd activate', 'a to d']);
      expect([cards.items, a.parent, a.isDestroyed, b.isVisible]).toEqual([[bar, d, b], undefined, false, false]);
      // The card d is in front already and is still told of its arrival like a new one, but not
      // that it left. With destroy, b ends with its removal, whereas a above merely lost its
      // parent.
      cards.replaceCards(d, { destroy: true });
      expect(heard.splice(0)).toEqual(['d show', 'd activate', 'd to d']);
      expect(b.isDestroyed).toBe(true);
      cards.removeAll();
      expect(heard).toEqual(['d deactivate', 'd to none']);
    });

    test('counts neither what is docked nor what floats', () => {
      const [a, b] = [makeCard('a'), makeCard('b')];
      // The toolbar is the first in the list, yet the start at index 0 ends with a in front.
      const stack = root.add({
        xtype: 'container',
        layout: 'card',
        activeItem: 0,
        items: [{ xtype: 'toolbar', docked: 'top' }, a, b],
      });
      const panel = stack.add({ xtype: 'panel', modal: true });
      expect(stack.activeItem).toBe(a);
      // A floating panel can't become the active card; asking for it leaves a where it is. Docking
      // a afterwards takes it out of the cards, so b moves up while a stays visible at the edge.
      stack.activeItem = panel;
      expect([stack.activeItem, panel.isVisible]).toEqual([a, true]);
      a.docked = 'bottom';
      expect([stack.activeItem, a.isVisible]).toEqual([b, true]);
    });

    test('lets one go at once, and its picture when that has left the screen', async () => {
      // Makes the slide last 200 milliseconds, long enough to look at the page in the middle of
      // it. The property sits on the document, which outlives the test, so it is taken off at the
      // end.
      document.documentElement.style.setProperty('--slide', '200ms');
      const [a, b] = [makeCard('a'), makeCard('b')];
      const page = create({ xtype: 'container', items: [b, { xtype: 'label', text: 'Meter' }] });
      cards.add(a);
      cards.activeItem = page;
      // For the program the page is gone at once: no longer an item, destroyed, and a in front.
      // Its element, with its contents, stays in the document until it has slid out.
      cards.remove(page, { destroy: true, transition: { type: 'slide', direction: 'right' } });
      expect([cards.items, a.isVisible, page.isDestroyed]).toEqual([[a], true, true]);
      const { element } = page;
      expect([element.checkVisibility(), element.textContent]).toEqual([true, 'bMeter']);
      await expect.poll(() => element.isConnected).toBe(false);

      const moved = makeCard('moved');
      cards.activeItem = moved;
      cards.activate(a, { type: 'slide' });
      cards.remove(moved);
      expect(moved.element.isConnected).toBe(true);
      // Takes the card into the root while its picture is still leaving. After 250 milliseconds
      // the slide is over, and its clearing up must not have pulled the element out of its new
      // place.
      root.add(moved);
      await new Promise((done) => setTimeout(done, 250));
      expect([moved.element.parentElement, moved.isVisible]).toEqual([root.element, true]);
      document.documentElement.style.removeProperty('--slide');
    });

    test('lets those that wait behind it come and go without a word, hidden only if they were told so', () => {
      const [behind, hidden] = [makeCard('behind'), makeCard('hidden', true)];
      cards.add({ xtype: 'label' }, behind, hidden);
      heard.length = 0;
      const others = root.add({ xtype: 'container', layout: 'card', items: [{ xtype: 'label' }] });
      // Neither card was in front before or is now, so nothing is told. In the plain container
      // after it, the card that merely waited is visible, and the one made with hidden set stays
      // hidden.
      others.add(behind, hidden);
      const box = root.add({ xtype: 'container', items: [behind, hidden] });
      expect([heard, behind.isVisible, hidden.isVisible]).toEqual([[], true, false]);
      expect(box.items.map(({ element }) => element.checkVisibility())).toEqual([true, false]);
    });

    test('takes taps on a card that comes back while it still leaves', async () => {
      const [a, b] = [makeCard('a'), makeCard('b')];
      cards.add(a, b);
      cards.activate(b, { type: 'slide' });
      // Calls the card back without a transition while it still slides out. It has to stand at the
      // left edge and be the topmost element there at once, or taps would go to the other card.
      cards.activeItem = a;
      const { left, top } = a.element.getBoundingClientRect();
      expect([left, document.elementFromPoint(left + 5, top + 5)]).toEqual([0, a.element]);
    });
  });

  test('takes a living component from another with its element and scroll position', () => {
    const rows = Array.from({ length: 50 }, (_, row) => ({ xtype: 'label' as const, text: `Row ${row}` }));
    const list: Container = create({ xtype: 'container', height: 200, scrollable: 'vertical', items: rows });
    root.add({ xtype: 'container', id: 'here', items: [list] });
    const there = root.add({ xtype: 'container', items: [{ xtype: 'label', text: 'top', docked: 'top' }] });
    list.element.scrollTop = 300;
    const { element } = list;
    // Moving an element within a document usually resets its scroll position, so the container has
    // to carry the 300 over. The element itself must be the same one and not a redrawn copy.
    there.insert(0, list);
    expect([list.parent, list.element, element.scrollTop]).toEqual([there, element, 300]);
    expect(findById('here')!.element.childElementCount).toBe(0);
  });

  test('is where it was scrolled to when it comes back from outside or from a hidden one', async () => {
    const pane = create({ xtype: 'container', height: 200, scrollable: 'vertical', items: [TALL] });
    const here = root.add({ xtype: 'container', items: [pane] });
    const there = root.add({ xtype: 'container', layout: 'card', items: [{ xtype: 'label' }] });
    pane.element.scrollTop = 300;
    // The position is given time to become known before the container is hidden, since an element
    // without a box has no scroll position left to read.
    await nextPainting(root);
    here.hide();
    root.add(pane);
    expect(pane.element.scrollTop).toBe(300);
    root.remove(pane);
    // This time the pane comes from outside any container and waits behind another card, so its
    // position can be checked only after it has come to the front and been painted.
    there.add(pane);
    there.activeItem = pane;
    await nextPainting(pane);
    expect(pane.element.scrollTop).toBe(300);
  });

  test('that could scroll leaves the wheel to the page around it while all of it is in view', async () => {
    // It is scrollable but empty, so nothing in it overflows. The wheel over it must move the page
    // by the full 50 pixels.
    const inner = create({ xtype: 'container', height: 200, scrollable: 'vertical' });
    const page = root.add({ xtype: 'container', scrollable: 'vertical', items: [inner, TALL] });
    // Without a listener the browser turns the wheel over an older picture of a page in a frame.
    page.element.addEventListener('wheel', () => {}, { passive: true });
    await userEvent.wheel(inner.element, { delta: { y: 50 } });
    await expect.poll(() => page.element.scrollTop).toBe(50);
  });

  test('docks items along its sides and moves them while it runs', () => {
    const box = root.add({
      xtype: 'container',
      height: 400,
      items: [
        { xtype: 'label', text: 'body', id: 'middle' },
        { xtype: 'button', text: 'bar', id: 'bar', docked: 'bottom' },
      ],
    });
    const top = (id: string) => findById(id)!.element.getBoundingClientRect().top;
    expect(top('bar')).toBeGreaterThan(top('middle'));
    // Setting the side on a living item moves it at once, without removing and adding it.
    findById('bar')!.docked = 'top';
    expect(top('bar')).toBeLessThan(top('middle'));
    box.remove(findById('bar')!, { destroy: true });
    expect(findById('bar')).toBeUndefined();
  });
});
