import { expect, test } from './app_test';

test('the app opens and moves to another route and back', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Passenger' })).toBeVisible();
  await page.getByRole('link', { name: 'Settings' }).click();
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('heading', { name: 'Passenger' })).toBeVisible();
});
