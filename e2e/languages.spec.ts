import type { Page } from '@playwright/test';
import { expect, test } from './app_test';

const lines = async (page: Page) =>
  (await page.locator('#root').innerText()).split('\n').filter((line) => /\p{L}{2}/u.test(line));

/** What the simulated phone keeps under lock. A reload would overtake a write. */
const kept = (page: Page) =>
  page.evaluate(async () => {
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => request.addEventListener('success', () => resolve(request.result)));
    const disk = await answer(indexedDB.open('simulated_phone'));
    const values = await answer(disk.transaction('secrets').objectStore('secrets').getAll());
    disk.close();
    return values;
  });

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

  await expect.poll(() => kept(page)).toContain('uz');
  await page.reload();
  await expect(chooser).toBeVisible();
  await expect.poll(() => lines(page)).toEqual(uzbek);
});
