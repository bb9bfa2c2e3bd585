import type { Page } from 'playwright';
import { SURPRISE, tap } from '../../../scripts/browser.js';

/** Chooses what else can be done with the order that is open. */
export async function act(page: Page, action: string): Promise<void> {
  await tap(page, 'Actions');
  await page.locator('#actionlist').getByText(action, { exact: true }).tap();
  await page.getByRole('button', { name: 'Submit', disabled: false }).waitFor();
  await page.waitForTimeout(SURPRISE);
}

/** Waits for a message or question with this text, and answers it. */
export async function answer(page: Page, text: string, button: string): Promise<void> {
  await page.getByRole('alertdialog').getByText(text).waitFor();
  await page.waitForTimeout(SURPRISE);
  await tap(page, button);
}
