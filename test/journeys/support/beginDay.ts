import type { Page } from 'playwright';
import { askToSignIn, SURPRISE, tap } from '../../../scripts/browser.js';
import { answer } from './panels.ts';

/** Signs in where the deployment has a form for the start of a day, and waits for the form. */
export async function signIn(page: Page): Promise<void> {
  await askToSignIn(page);
  await page.getByRole('dialog', { name: 'Start of your day' }).waitFor();
  await page.waitForTimeout(SURPRISE);
}

/** Sends the log-on form with what the odometer shows, and with a doubt that the rules ask about. */
export async function beginDay(page: Page): Promise<void> {
  await page.getByRole('textbox', { name: 'Odometer (km)' }).fill('48210');
  await page.getByRole('switch', { name: 'Voltage detector tested' }).tap();
  await tap(page, 'Submit');
  await answer(page, 'There are warnings', 'Yes');
}
