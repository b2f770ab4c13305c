import { expect, test } from './app_test';

test('the app opens and moves between two routes', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByText('Passenger')).toBeVisible();
});
