import type { Page } from '@playwright/test';
import { test as base, expect } from './app_test';

const BARS = { top: 28, bottom: 48 };

/** On a phone with a status bar and three buttons at its foot, which the app reaches under. */
export const test = base.extend({
  page: async ({ page }, use) => {
    const browser = await page.context().newCDPSession(page);
    await browser.send('Emulation.setSafeAreaInsetsOverride', { insets: BARS });
    await use(page);
  },
});

export { expect };

export const rideSheet = (page: Page) => page.getByTestId('ride-sheet');

/** Folded, the sheet still names the car, and the phone's buttons don't lie on its plate. */
export async function expectPlateInFoldedSheet(page: Page): Promise<void> {
  await expect(page.getByRole('button', { name: 'Expand bottom panel' })).toBeVisible();
  const footPx = (page.viewportSize()?.height ?? 0) - BARS.bottom;
  await expect
    .poll(async () => {
      const plate = await rideSheet(page)
        .getByText(/TR 01$/)
        .boundingBox();
      return plate ? plate.y + plate.height : Number.POSITIVE_INFINITY;
    })
    .toBeLessThanOrEqual(footPx);
}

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
