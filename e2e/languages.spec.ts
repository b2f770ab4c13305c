import type { Page } from '@playwright/test';
import { expect, test } from './app_test';
import { secretsOnDisk } from './phone_disk';

const lines = async (page: Page) =>
  (await page.locator('#root').innerText()).split('\n').filter((line) => /\p{L}{2}/u.test(line));

test('a chosen language changes every text at once and is there after a restart', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByRole('button', { name: 'Create passenger account' })).toBeVisible();
  const english = await lines(page);

  await page.getByRole('button', { name: 'Language: English' }).click();
  await page.getByRole('radio', { name: 'Oʻzbekcha' }).click();
  const chooser = page.getByRole('button', { name: 'Til: Oʻzbekcha' });
  await expect(chooser).toBeVisible();
  const uzbek = await lines(page);
  expect(uzbek.filter((line) => english.includes(line))).toEqual([]);

  await expect.poll(() => secretsOnDisk(page)).toContain('uz');
  await page.reload();
  await expect(chooser).toBeVisible();
  await expect.poll(() => lines(page)).toEqual(uzbek);
});
