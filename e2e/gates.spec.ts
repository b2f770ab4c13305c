import type { Page } from '@playwright/test';
import { expect, test } from './app_test';

type PhoneWindow = {
  phone: {
    network: { on(): void; off(): void };
    position: { setServices(services: boolean): void };
    background(): void;
    foreground(): void;
  };
};

test.use({ locale: 'ru-RU', viewport: { width: 360, height: 740 } });

const home = (page: Page) => page.getByRole('heading', { name: 'Request Ride' });

test('a new passenger comes home through the gates, and back after a lost connection', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('textbox', { name: 'Телефон:' }).pressSequentially('2695550123');
  await page.getByRole('textbox', { name: 'Имя и фамилия' }).fill('Анна Серова');
  await page.getByRole('button', { name: 'Создать аккаунт пассажира' }).click();

  await page.getByRole('radio', { name: 'Oʻzbekcha' }).click();
  await expect(page.getByRole('heading', { name: 'Ilova tilini tanlang' })).toBeVisible();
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
  await page.evaluate(() => (window as unknown as PhoneWindow).phone.network.on());
  await page.getByRole('button', { name: 'Повторить' }).click();
  await expect(home(page)).toBeVisible();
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
