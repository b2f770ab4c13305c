import type { Page } from '@playwright/test';
import { expect } from './app_test';

export const rideSheet = (page: Page) => page.getByTestId('ride-sheet');

/** Presses a button of the ride's sheet, which may have folded by itself or do so at any moment. */
export async function pressInSheet(page: Page, name: string | RegExp): Promise<void> {
  const expand = page.getByRole('button', { name: 'Expand bottom panel' });
  await expect(async () => {
    if (await expand.isVisible()) await expand.click({ timeout: 2000 });
    await expect(page.getByRole('button', { name: 'Collapse bottom panel' })).toBeVisible({ timeout: 1000 });
    await rideSheet(page).getByRole('button', { name, exact: true }).click({ timeout: 3000 });
  }).toPass({ timeout: 30_000 });
}
