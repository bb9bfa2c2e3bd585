import type { Page } from 'playwright';
import { SURPRISE } from '../../../scripts/browser.js';

/** Chooses an entry of a pick list, and before it the groups that lead there. */
export async function choose(page: Page, field: string, ...entries: string[]): Promise<void> {
  await page.getByRole('combobox', { name: field, exact: true }).tap();
  for (const entry of entries) {
    await page.waitForTimeout(SURPRISE);
    await page.getByRole('dialog', { name: field }).getByText(entry).tap();
  }
  await page.waitForTimeout(SURPRISE);
}

/** Opens an item of a group by a text of its row. */
export async function openItem(page: Page, text: string): Promise<void> {
  await page.getByText(text).last().tap();
  await page.waitForTimeout(SURPRISE);
}
