import { expect, test } from './app_test';
import { comeHome, home, type PhoneWindow } from './passenger';

test('the app opens and moves to another route and back', async ({ page }) => {
  await page.goto('/');
  const register = page.getByRole('button', { name: 'Create passenger account' });
  await expect(register).toBeVisible();
  await page.getByRole('button', { name: 'I already have an account' }).click();
  await expect(register).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(register).toBeVisible();
});

test('the splash picture goes while the server is silent, and the home page comes with the answers', async ({
  page,
  service,
}) => {
  await comeHome(page);
  await page.evaluate(() => (window as unknown as PhoneWindow).phone.background());
  const silence = service.world.switches.hold({ match: '/api/*', times: 1000 });
  await page.reload();
  await expect(page.locator('#splash')).toHaveCount(0, { timeout: 10_000 });
  await expect(home(page)).toBeHidden();
  silence.release();
  service.world.switches.clear();
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
});
