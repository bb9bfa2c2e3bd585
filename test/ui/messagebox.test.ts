/*
 * Drives message boxes as a user would and checks which button id their promises resolve to. A box
 * is a dialog element that exists while its message is open; further messages queue behind it, so
 * each test must answer its boxes before it ends. The helpers look the dialog up anew on each
 * call, as it is replaced from message to message.
 */
import { language, setLanguage } from 'framework/language';
import { askYesNo, type Message, showAlert, showMessage } from 'framework/ui/MessageBox';
import { showMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

const box = () => document.querySelector('dialog');
const labels = () => [...document.querySelectorAll('dialog button')].map((button) => button.textContent);
const tap = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }));

beforeAll(() => {
  new Root();
});

test('only its buttons close a message box, whatever lies under it', async () => {
  showMask('screen');
  const answer = askYesNo('Confirm', 'Start to <send> log?<br>Now?');
  // A line break in the text stays markup, while any other tag, such as <send>, is escaped and
  // shown as written.
  expect(box()!.querySelector('p')!.innerHTML).toBe('Start to &lt;send&gt; log?<br>Now?');
  // Pressed several times, because a browser may let a page prevent the first Escape but not a
  // repeated one.
  await userEvent.keyboard('{Escape}{Escape}{Escape}');
  await userEvent.click(document.body, { position: { x: 5, y: 5 }, force: true });
  expect(box()!.open).toBe(true);
  await tap('Yes');
  expect([await answer, box()]).toEqual(['yes', null]);
});

test('a box that the browser has closed by itself is back at once', async () => {
  const answer = showAlert('Error', 'Text');
  // Closing the element directly gives no answer: the promise stays open until OK is tapped.
  box()!.close();
  await expect.poll(() => box()!.open).toBe(true);
  await tap('OK');
  expect(await answer).toBe('ok');
});

test('messages wait for each other', async () => {
  const answers: string[] = [];
  const ask = async (name: string, answer: Promise<string>) => answers.push(`${name} ${await answer}`);
  // 'Third' is asked after 'First' has been answered, when 'Second' is already waiting, so it
  // comes last.
  ask('first', showAlert('Error', 'First')).then(() => ask('third', showAlert('Error', 'Third')));
  ask('second', askYesNo('Question', 'Second'));
  const seen: string[] = [];
  for (const button of ['OK', 'No', 'OK']) {
    expect(document.querySelectorAll('dialog').length).toBe(1);
    seen.push(box()!.querySelector('p')!.textContent);
    await tap(button);
  }
  expect([seen, answers, box()]).toEqual([['First', 'Second', 'Third'], ['first ok', 'second no', 'third ok'], null]);
});

test('buttons keep their order and ids whatever they read', async () => {
  const cases: [Partial<Message>, string[]][] = [
    [{}, ['Tamam']],
    [{ buttons: ['ok', 'cancel'] }, ['Cancel', 'Tamam']],
    [{ buttons: ['yes', 'no', 'cancel'], buttonTexts: { yes: 'Save' } }, ['Cancel', 'No', 'Save']],
  ];
  // The language stays changed for the tests below, which use no OK button.
  setLanguage({ ...language, buttonTexts: { ...language.buttonTexts, ok: 'Tamam' } });
  for (const [message, expected] of cases) {
    const answer = showMessage({ text: 'Text', ...message });
    expect(labels()).toEqual(expected);
    // The first id in buttons stands last in the row: ['ok', 'cancel'] reads Cancel, Tamam, and
    // tapping Tamam answers 'ok'. Without buttons there is a single 'ok'.
    await tap(expected.at(-1)!);
    expect(await answer).toBe(message.buttons?.[0] ?? 'ok');
  }
});

test('a question that appears while somebody types waits until a button is chosen', async () => {
  const answer = askYesNo('Confirm', 'Start to send log?');
  // Enter and a space, as from somebody still typing, must not press a button.
  await userEvent.keyboard('{Enter} ');
  expect(box()!.open).toBe(true);
  // The first Tab lands on No, so Enter now answers 'no'.
  await userEvent.keyboard('{Tab}{Enter}');
  expect(await answer).toBe('no');
});

test('buttons stand below each other where their texts are too long for one row', async () => {
  // Buttons in one row share their top, so the size of the set is the number of rows.
  const tops = () => new Set([...document.querySelectorAll('dialog button')].map((b) => b.getBoundingClientRect().top));
  for (const [yes, rows] of [
    ['Save', 1],
    ['Değişiklikleri kaydet', 2],
  ] as const) {
    showMessage({ text: 'Text', buttons: ['cancel', 'no', 'yes'], buttonTexts: { yes } });
    expect(tops().size).toBe(rows);
    await tap(yes);
  }
});
