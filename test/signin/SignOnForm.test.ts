/*
 * Drives a client in its own page through the forms for signing on and off, against a desk that
 * takes configurations, rules and faults. Storage is emptied and the forms are set up before the
 * page opens, so each test begins with a client that knows nothing of the last one. The helpers
 * work on the document of that page: `form` reads a panel, `submit` presses its button, and
 * `answer` closes a message. The client works on its own time, so the tests poll for a state
 * before they check what goes with it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Desk } from '../backoffice/Desk';
import { openClient } from '../support/openClient';
import { emptyBrowserStorage } from '../support/setup';

const PATIENCE = { timeout: 20_000 };

const desk = new Desk(location.origin);
let page: Awaited<ReturnType<typeof openClient<'list'>>>;
/**
 * Looked up at each use, because `page` is another one in each test and a restart loads the client
 * anew.
 */
const screen = () => page.window.document;

/** What the crew member reads on the panel of a form, once it can be sent. */
const form = (day: 'on' | 'off') =>
  screen().querySelector<HTMLElement>(`#extendedlog${day}panel:has(#btnextendedlog${day}send:enabled)`)?.textContent;
const submit = (day: 'on' | 'off') => screen().querySelector<HTMLElement>(`#btnextendedlog${day}send`)!.click();

/** Waits for a message with this text and closes it. Gives what still covers the screen. */
async function answer(text: string): Promise<unknown> {
  // The empty text stands in while there is no dialog yet, so that polling can compare and go on.
  await expect.poll(() => screen().querySelector('dialog')?.textContent ?? '', PATIENCE).toContain(text);
  screen().querySelector<HTMLElement>('dialog [value=ok]')!.click();
  // Null means that neither a mask nor a further dialog is left, so the crew member can go on.
  return screen().querySelector('.ui-mask, dialog');
}

/** The forms of the sample, which can be sent as they are. */
async function showForms(): Promise<void> {
  await desk.resetWithSignOnForms(0);
  for (const name of ['LogOnRecord', 'LogOffRecord']) await desk.setRules(name, `ZVHE.validation.rules.${name} = {};`);
}

beforeEach(async () => {
  await emptyBrowserStorage();
  await showForms();
  page = await openClient('list');
});
afterEach(() => page.close());

test('a form that can not be shown ends the sign-in with a message, and each attempt has the form of its time', async () => {
  const { client } = page.window;
  await desk.configure('LogOnModel', { fields: null });
  await client.signIn('crew1');
  expect(await answer('Error synchronizing system data')).toBeNull();
  // The panel is in the document but hidden: building it has failed, and nobody gets to see a part
  // of it.
  expect(screen().querySelector('#extendedlogonpanel')!.checkVisibility()).toBe(false);

  // Repairs the desk only. The client has to fetch the form again with the next sign-in and must
  // not stay with the one that failed.
  await showForms();
  await client.signIn('crew1');
  await expect.poll(() => form('on'), PATIENCE).toContain('Odometer');
  await desk.fault({ action: 'Logon', status: 400, body: { Message: 'No such vehicle.' } });
  submit('on');
  expect(await answer('No such vehicle.')).toBeNull();

  // Another label is enough to tell whether the form was built from the configuration of this
  // attempt or kept from the one before.
  await desk.configure('LogOn', { formPanel: [{ xtype: 'textfield', name: 'LogOnVehicle', label: 'Bicycle' }] });
  await client.signIn('crew1');
  await expect.poll(() => form('on'), PATIENCE).toContain('Bicycle');
  submit('on');
  await expect.poll(() => screen().querySelector('#btnpendingqueuemessage'), PATIENCE).toBeTruthy();
});

test('a sign-off that the server refuses leaves its form, which can be sent again', async () => {
  const { client } = page.window;
  const script = `ZVHE.validation.rules.LogOffRecord = {
    performRules: function (mode) {
      var user = ZVHE.validation.util.getRecord('UserRecord');
      if (mode === ZVHE.validation.global.ruleMode.preFill) {
        ZVHE.util.getString(user, 'UserRecord', 'HomeDepot', false).setValue('North');
      }
    }
  };`;
  await desk.setRules('LogOffRecord', script);
  // Without a form panel the sign-in needs no form and leads straight into a session, so the test
  // can begin with the sign-off.
  await desk.configure('LogOn', { formPanel: null });
  await client.signIn('crew1');
  await expect.poll(() => client.getStore('UserSessionStore').first?.data.LoggedOn, PATIENCE).toBe(true);
  // Nobody signs off while work is still to be sent, and a busy machine sends slowly.
  const allSent = () => expect.poll(() => client.getStore('MessageLoStore').first, PATIENCE).toBeUndefined();
  // After the orders, the client asks for notices.
  const isListAsked = async () => (await desk.requests()).some(({ path }) => path.endsWith('/notification'));
  await expect.poll(isListAsked, PATIENCE).toBe(true);
  // An empty queue says something only after the last request of the sign-in was seen; earlier it
  // can be empty between two messages.
  await allSent();
  client.app.fire('performLogout');
  await expect.poll(() => form('off'), PATIENCE).toContain('Defects');
  // Opening the form has run the rule, which writes 'HomeDepot' and so causes a message of its
  // own. It has to be out before the sign-off is refused.
  await allSent();
  await desk.fault({ action: 'Logoff', status: 400, body: { Message: 'The desk has a question.' } });
  submit('off');
  expect(await answer('The desk has a question.')).toBeNull();
  expect(form('off')).toContain('Defects');
  // The fault has been used up, so this sign-off is accepted. The client then starts anew, which
  // is why it is sent from within `restart`.
  await page.restart(() => submit('off'));
  await expect.poll(() => page.window.client.getStore('UserSessionStore').first?.data.LoggedOn, PATIENCE).toBe(false);
  // What the rules have written on opening the form is told once, and first.
  const steps = (await desk.requests()).map(({ body, status }) => `${Object.keys(body ?? {})[0]} ${status}`);
  expect(steps.filter((step) => /SendUserDetails|Logoff/.test(step))).toEqual([
    'SendUserDetails 204',
    'Logoff 400',
    'Logoff 204',
  ]);
});
