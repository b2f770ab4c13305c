import type { Page } from '@playwright/test';
import { expect } from './app_test';

export const rideSheet = (page: Page) => page.getByTestId('ride-sheet');

/** Presses a button of the ride's sheet, which may have folded by itself or do so at any moment. */
export async function pressInSheet(page: Page, name: string | RegExp): Promise<void> {
  const expand = page.getByRole('button', { name: 'Expand bottom panel' });
  await expect(async () => {
    if (await expand.isVisible()) await expand.click({ timeout: 2000 });
    await expect(page.getByRole('button', { name: 'Collapse bottom panel' })).toBeVisible({ timeout: 1000 });
    const wanted = rideSheet(page).getByRole('button', { name, exact: true });
    await wanted.click({ trial: true, timeout: 3000 });
    // On a busy machine a real click can take effect and still run out of time; it would then be made twice.
    await wanted.evaluate((element: HTMLElement) => element.click(), undefined, { timeout: 3000 });
  }).toPass({ timeout: 30_000 });
}
