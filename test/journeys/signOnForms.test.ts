/*
 * Follows one working day where signing on and off each ask for a form, with the network failing
 * at both ends. It resets the desk itself instead of using `begin`, as it needs the sign-on forms
 * and a failing first Logon. What the crew enters on the way is checked at the end, when the
 * recorded requests are reduced to those that carry form data.
 */
import { expect } from 'vitest';
import { DEVICES, openOrder, signOut, tap, unmasked, work } from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { allSent } from './support/begin.ts';
import { beginDay, signIn } from './support/beginDay.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { answer } from './support/panels.ts';

test.for(['phone', 'tablet'] as const)(
  'a day on a %s begins and ends with a form, and the server gets both though the network fails',
  async (device, { open, server, expected }) => {
    expected.push('Request failed');
    const page = await open(DEVICES[device]);
    const desk = new Desk(new URL(server.address).origin);
    await desk.resetWithSignOnForms(10);
    // Set before the page is loaded, so the first complete form is the one that fails to get
    // through.
    await desk.fault({ action: 'Logon', status: 0 });
    await page.goto(`/${new URL(server.link).search}`);
    await signIn(page);
    // No vehicle is chosen yet, so the form must be held back; no third Logon may appear in the
    // list below.
    await tap(page, 'Submit');
    await answer(page, 'need to be corrected', 'OK');
    await choose(page, 'Vehicle', 'TB 1042');
    await beginDay(page);
    await answer(page, 'Cannot contact server', 'OK');

    // The rules remember the vehicle, and the server has still to learn of it.
    await signIn(page);
    // The vehicle isn't chosen again, yet the second Logon has to carry `VAN-02`. The helper taps
    // the voltage switch, and both records expect `true`, so the form must come back with it off.
    await beginDay(page);
    await page.getByPlaceholder('Username').waitFor({ state: 'hidden' });
    await unmasked(page);
    await allSent(page);

    await openOrder(page, 'Check low voltage');
    await work(page, 'En route');
    await allSent(page);
    await signOut(page);
    await tap(page, 'Cancel');
    await signOut(page);
    await page.getByRole('textbox', { name: 'Odometer (km)' }).fill('48260');
    // The order that is open goes, but not what the crew member is writing.
    await desk.withdrawOrder('4170002');
    await answer(page, 'has been removed from your list', 'OK');
    await allSent(page);
    await page.context().setOffline(true);
    await tap(page, 'Submit');
    await answer(page, 'Some messages have not been sent yet', 'OK');
    // The form stays open after the message, and the same Submit now goes through with 48260 as
    // typed before the order was withdrawn.
    await page.context().setOffline(false);
    await tap(page, 'Submit');
    await page.getByPlaceholder('Username').waitFor();

    // The first key of a body is the action: `{ Logoff: { ExtendedData } }` gives `[204, 'Logoff',
    // ExtendedData]`. A request without a body or without such data gives an empty array and
    // disappears. The outer brackets are needed because `flatMap` removes one level.
    const told = (await desk.requests()).flatMap(({ body, status }) => {
      const [action, message] = Object.entries<any>(body ?? {})[0] ?? [];
      return message?.ExtendedData ? [[status, action, message.ExtendedData]] : [];
    });
    const namespace = (record: string) => ({ '@xmlns': `http://tarnbridge.example/records/${record}` });
    const LogOnRecord = {
      ...namespace('LogOnRecord'),
      LogOnVehicle: 'VAN-02',
      LogOnOdometer: 48210,
      LogOnFirstAidKit: false,
      LogOnVoltageDetector: true,
    };
    // Order and number both count: the failed Logon is listed with status 0, and its repetition
    // must carry the same record.
    expect(told).toEqual([
      [0, 'Logon', { LogOnRecord }],
      [200, 'Logon', { LogOnRecord }],
      [204, 'SendUserDetails', { UserRecord: { ...namespace('UserRecord'), LastVehicle: 'VAN-02' } }],
      [204, 'Logoff', { LogOffRecord: { ...namespace('LogOffRecord'), LogOffOdometer: 48260 } }],
    ]);
  },
);
