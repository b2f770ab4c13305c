import { expect, test } from './app_test';

test('the app opens and moves to another route and back', async ({ page }) => {
  await page.goto('/');
  const register = page.getByRole('button', { name: 'Create passenger account' });
  await expect(register).toBeVisible();
  await page.getByRole('button', { name: 'I already have an account' }).click();
  await expect(register).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(register).toBeVisible();
});
