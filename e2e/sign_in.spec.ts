/*
 * Covers the ways into the app: a new account, a number that already has one, and a start that the
 * server doesn't answer. Switches in the service replace its answers for chosen calls, which lets
 * a test bring about states that a healthy service wouldn't give. The tests compare what the page
 * shows with the person stored in the service. A switch has to be cleared before the step that is
 * meant to succeed.
 */
import type { Page } from '@playwright/test';
import { people } from '../local_service/accounts/people';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';

type PhoneWindow = { phone: { position: { moveTo(place: { lat: number; lon: number }): void } } };

/**
 * The position is changed inside the browser, and the reload lets the app start at the new place.
 */
async function travelTo(page: Page, place: { lat: number; lon: number }): Promise<void> {
  await page.evaluate((to) => (window as unknown as PhoneWindow).phone.position.moveTo(to), place);
  await page.reload();
}

test('a new passenger registers, and completes a profile that lacks a name', async ({ page, service }) => {
  await page.goto('/');
  // Typed key by key, as a person would. The field drops the country code and the signs: "+1 269
  // 555-0123" becomes 2695550123.
  await page.getByRole('textbox', { name: 'Phone:' }).pressSequentially('+1 269 555-0123');
  await expect(page.getByRole('textbox', { name: 'Phone:' })).toHaveValue('2695550123');
  const create = page.getByRole('button', { name: 'Create passenger account' });

  // The first press comes without a name and has to be stopped by a message.
  await create.click();
  await expect(page.getByRole('alertdialog')).toContainText('Enter your full name');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'OK' }).click();
  // The extra spaces are there on purpose: the stored name has to be "Dana Lee", trimmed and with
  // a single space.
  await page.getByRole('textbox', { name: 'Full name' }).fill('  Dana   Lee ');
  // The service knows the name, but this answer replaces its own with status 200 and no name, so
  // the app has to ask for it. 100 times covers repeated reads.
  const nameless = { id: 'dana', phone: '+12695550123', full_name: null };
  service.world.switches.add({ match: 'GET /api/users/me', times: 100, refuse: { status: 200, body: nameless } });
  // The account stands even when its country can't be noted.
  service.world.switches.add({ match: 'PATCH /api/users/me/operating-context', times: 100, refuse: { status: 503 } });
  await create.click();

  const save = page.getByRole('button', { name: 'Save profile' });
  await expect(save).toBeDisabled();
  await expectAccessible(page);
  // The person is looked up once, and the same object shows the new name at the end of the test.
  const person = people(service.world).withPhone('+12695550123');
  expect(person?.fullName).toBe('Dana Lee');
  await expect(page.getByRole('textbox', { name: 'Phone' })).toHaveValue('+12695550123');
  await page.getByRole('textbox', { name: 'Full name' }).fill('Dana R. Lee');
  // Both replaced answers have to go, otherwise the app would go on reading a profile without a
  // name.
  service.world.switches.clear();
  // No number of times is given, and the second press of the button below gets through: this
  // refusal holds for one request.
  service.world.switches.add({
    match: 'PATCH /api/users/me',
    refuse: { status: 409, body: { detail: { code: 'busy' } } },
  });
  await save.click();
  // The message carries the HTTP status and the code from the answer's body. The \s+ allows a line
  // break between them.
  await expect(page.getByRole('alertdialog')).toContainText(/Failed to save profile \(HTTP 409\)\s+busy/);
  await page.getByRole('button', { name: 'OK' }).click();
  await save.click();
  await expect(save).toBeHidden();
  expect(person?.fullName).toBe('Dana R. Lee');
});

test.describe('in Russian, with the keyboard up', () => {
  // Holds for this group only. The low viewport leaves the room that remains above an open
  // keyboard.
  test.use({ locale: 'ru-RU', viewport: { width: 360, height: 440 } });

  test('a number that has an account is sent to it', async ({ page, service }) => {
    people(service.world).add({ phone: '+79123456789', fullName: 'Анна Серова', countryCode: 'RU' });
    await page.goto('/');
    // The move comes before the typing, because the reload in travelTo would empty the form.
    await travelTo(page, { lat: 55.7558, lon: 37.6173 });
    // The leading 8 is the Russian prefix for calls within the country. The field keeps
    // 9123456789, which with +7 is the number of the account added above.
    await page.getByRole('textbox', { name: 'Телефон:' }).pressSequentially('89123456789');
    await page.getByRole('textbox', { name: 'Имя и фамилия' }).fill('Анна Серова');
    await page.getByRole('button', { name: 'Создать аккаунт пассажира' }).click();
    // The message points to the login, and the number stays in the field, so it needn't be typed
    // again.
    await expect(page.getByRole('alertdialog')).toContainText('Нажмите «У меня уже есть аккаунт»');
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(page.getByRole('textbox', { name: 'Телефон:' })).toHaveValue('9123456789');
  });
});

test('a start that could not reach the server is tried again', async ({ page, service }) => {
  // Ten refusals outlast repeats that the app may make by itself, so the alert stays until the
  // test clears the switch.
  const refuse = { match: 'POST /api/auth/mobile/session/resume', times: 10, refuse: { status: 503 } };
  service.world.switches.add(refuse);
  await page.goto('/');
  await expect(page.getByRole('alert')).toContainText('Check your connection');
  await expectAccessible(page);
  // The sign-in remains within reach while the alert is shown.
  await expect(page.getByRole('button', { name: 'I already have an account' })).toBeVisible();
  // Cleared before "Retry" is pressed, or the new try would be refused as well.
  service.world.switches.clear();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(page.getByRole('button', { name: 'Create passenger account' })).toBeVisible();
});
