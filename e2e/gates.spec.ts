import type { Page } from '@playwright/test';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { home, type PhoneWindow } from './passenger';

test.use({ locale: 'ru-RU', viewport: { width: 360, height: 740 } });

async function register(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('textbox', { name: 'Телефон:' }).pressSequentially('2695550123');
  await page.getByRole('textbox', { name: 'Имя и фамилия' }).fill('Анна Серова');
  await page.getByRole('button', { name: 'Создать аккаунт пассажира' }).click();
}

/** The map files that the app asks for from now on, as "name first-byte". */
function watchDownloads(page: Page): string[] {
  const asked: string[] = [];
  page.on('request', (request) => {
    const name = /\/map-pack\/files\/.*\/(.+)$/.exec(request.url())?.[1];
    if (name) asked.push(`${name} ${/\d+/.exec(request.headers().range ?? '')}`);
  });
  return asked;
}

test('a new passenger comes home through the gates, and back after a lost connection', async ({ page }) => {
  await register(page);
  await page.getByRole('radio', { name: 'Oʻzbekcha' }).click();
  await expect(page.getByRole('heading', { name: 'Ilova tilini tanlang' })).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('radio', { name: 'Русский' }).click();
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await expect(home(page)).toBeVisible({ timeout: 30_000 });

  await page.evaluate(() => {
    const { phone } = window as unknown as PhoneWindow;
    phone.network.off();
    phone.background();
    phone.foreground();
  });
  await expect(page.getByText('Не удалось загрузить настройки поездок')).toBeVisible();
  await expectAccessible(page);
  await page.evaluate(() => (window as unknown as PhoneWindow).phone.network.on());
  // Without a press: the country is read again by itself.
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
});

test('a house lets in only rough fixes, and a new passenger comes home all the same', async ({ page }) => {
  await page.addInitScript(`localStorage['simulated_phone.receiver'] ??= '{"accuracy":800}'`);
  await register(page);
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
  await expect(home(page).getByText('Не удалось определить место посадки. Попробуйте ещё раз.')).toBeVisible();
  await page.evaluate(() => (window as unknown as PhoneWindow).phone.position.set({ accuracy: 80 }));
  await expect(page.getByRole('button', { name: 'Подтвердить место посадки' })).toBeEnabled();
  await expect(home(page).getByText('Вы здесь')).toBeVisible();
});

test('a download that the end of the app cut short goes on where it stopped', async ({ page }) => {
  const BLOCK = 1024 * 1024;
  let isStalled = true;
  await page.route('**/town.zip', (route) => {
    if (!isStalled || route.request().headers().range?.startsWith('bytes=0-')) return route.continue();
  });
  await register(page);
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await expect(page.getByText(/^Карта и маршруты · 1,0 из [\d,]+ МБ$/)).toBeVisible({ timeout: 30_000 });
  await expect(page.getByRole('button', { name: /\d+%$/ })).toBeDisabled();
  await expectAccessible(page);

  await page.goto('about:blank');
  isStalled = false;
  const asked = watchDownloads(page);
  await page.goto('/');
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
  expect(asked[0]).toBe(`town.zip ${BLOCK}`);
  expect(asked).not.toContain('town.zip 0');
});

test('a start without a connection waits for one, and then needs no download', async ({ page }) => {
  await register(page);
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await expect(home(page)).toBeVisible({ timeout: 30_000 });

  await page.evaluate(() => (window as unknown as PhoneWindow).phone.network.off());
  await page.reload();
  await expect(page.getByText('Не удалось загрузить настройки поездок')).toBeVisible();
  const asked = watchDownloads(page);
  await page.evaluate(() => (window as unknown as PhoneWindow).phone.network.on());
  // Without a press here too: a button that the app takes away itself can't be pressed for sure.
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
  expect(asked).toEqual([]);
});

test('location switched off in the settings is asked for, and found again', async ({ page }) => {
  await page.goto('/');
  await page.evaluate(() => (window as unknown as PhoneWindow).phone.position.setServices(false));
  await page.reload();
  await page.getByRole('button', { name: 'Открыть настройки' }).click();
  await page.getByRole('switch', { name: 'Location', exact: true }).click();
  await page.getByText('Back to the app').click();
  await expect(page.getByRole('button', { name: 'Создать аккаунт пассажира' })).toBeVisible();
});
