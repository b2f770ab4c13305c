import type { Page } from '@playwright/test';
import { people } from '../local_service/accounts/people';
import { writePassengerNavigationRecord } from '../src/navigation/navigation_state';
import { mobileAccountAccessCopy } from '../src/sign_in/access/account_access_copy';
import { passwordlessAccessCopy } from '../src/sign_in/access/passwordless_access_copy';
import { buyerAuthText } from '../src/sign_in/buyer_auth_text';
import { passengerRegistrationCopy } from '../src/sign_in/login_copy';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest, test } from './app_test';

/** Waits until the app has read its own user, and tells whom. */
async function signedIn(page: Page, action: () => Promise<void>): Promise<string> {
  const profile = page.waitForResponse((reply) => reply.url().endsWith('/api/users/me') && reply.status() === 200);
  await action();
  return (await (await profile).json()).phone;
}

/** Starts the app on the password's screen, as if it had been left there. */
async function reopenOnAccountSecurity(page: Page): Promise<void> {
  const state = { index: 0, routes: [{ name: 'AccountSecurity', params: { mode: 'manage' } }] };
  // Any other page of the service: the open app would keep the screen that it shows.
  await page.goto('/control');
  await page.evaluate(
    async (text) => {
      const bytes = new TextEncoder().encode(text);
      const folder = 'file:///data/user/0/files';
      const path = `${folder}/passenger.navigationState.v1.json`;
      const entry = { path, parent: folder, isDirectory: false, content: 'kept', size: bytes.length, modifiedAtMs: 0 };
      await new Promise((written) => {
        const opening = indexedDB.open('simulated_phone');
        opening.onsuccess = () => {
          const change = opening.result.transaction(['entries', 'chunks'], 'readwrite');
          change.objectStore('entries').put(entry);
          change.objectStore('chunks').put(bytes, ['kept', 0]);
          change.oncomplete = () => {
            opening.result.close();
            written(null);
          };
        };
      });
    },
    writePassengerNavigationRecord(state, Date.now()),
  );
  await page.goto('/');
}

/** What a screen reader would call "button" or "text field" and no more, and what sticks out of the screen. */
async function expectUsable(page: Page): Promise<void> {
  const spoken = await page.locator('body').ariaSnapshot();
  expect(spoken.match(/- (button|textbox|radio|switch|link)\b(?! ").*/g)).toBeNull();
  const cut = await page.getByRole('button').evaluateAll((buttons) => {
    return buttons.filter((button) => button.scrollWidth > button.clientWidth + 1).map((button) => button.textContent);
  });
  expect(cut).toEqual([]);
  await expectAccessible(page);
}

const speakers = [
  { language: 'en', locale: 'en-US', phoneField: 'Phone:', nameField: 'Full name' },
  { language: 'ru', locale: 'ru-RU', phoneField: 'Телефон:', nameField: 'Имя и фамилия' },
] as const;

for (const { language, locale, phoneField, nameField } of speakers) {
  test.describe(`in ${locale}, with large text and the keyboard up`, () => {
    // What the keyboard leaves of a small phone, with everything 1.3 times as large.
    test.use({ locale, viewport: { width: 277, height: 340 }, secondTapMs: 150 });

    test('a new passenger sets a password, signs in with it elsewhere, loses it and comes back', async ({
      page,
      service,
    }) => {
      const copy = mobileAccountAccessCopy[language];
      const press = async (name: string) => {
        const button = page.getByRole('button', { name, exact: true });
        await button.waitFor();
        await expectUsable(page);
        await button.click();
      };
      const type = (label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text);
      const takeNewPhone = async () => {
        await page.evaluate(() => (globalThis as unknown as { phone: { reset(): Promise<void> } }).phone.reset());
        await page.goto('/');
        await press(copy.existing);
      };
      const choosePassword = async (password: string) => {
        await type(copy.create, password);
        await press(copy.next);
        await type(copy.confirm, password);
        await press(copy.save);
        const code = await page.getByLabel(`${copy.code}: `).innerText();
        // The only copy of the code can't be left by accident.
        await page.keyboard.press('Escape');
        await press('OK');
        await press(copy.saved);
        return code;
      };

      await page.goto('/');
      await type(phoneField, '269 555 0144');
      await type(nameField, 'Ada Harper');
      expect(await signedIn(page, () => press(passengerRegistrationCopy[language].action))).toBe('+12695550144');

      // A verified passenger isn't asked at the start to verify.
      Object.assign(people(service.world).withPhone('+12695550144') ?? {}, { verification: 'APPROVED' });

      await reopenOnAccountSecurity(page);
      const recoveryCode = await choosePassword('harbour');
      await expect(page.getByRole('heading', { name: copy.ready })).toBeVisible();

      await takeNewPhone();
      await type(copy.phone, '+1 (269) 555-0144');
      await type(copy.password, 'harbor');
      await press(copy.login);
      await expect(page.getByRole('alert')).toContainText(copy.invalid);
      await expect(page.getByRole('alert')).toBeInViewport();
      await type(copy.password, 'harbour');
      expect(await signedIn(page, () => press(copy.login))).toBe('+12695550144');

      await takeNewPhone();
      await press(copy.forgot);
      await type(copy.phone, '+1 269 555 0144');
      await type(copy.enterCode, recoveryCode.toLowerCase().replaceAll('-', ' '));
      await press(copy.next);
      const nextCode = await choosePassword('lighthouse');
      expect(nextCode).not.toBe(recoveryCode);
      await type(copy.password, 'lighthouse');
      expect(await signedIn(page, () => press(copy.login))).toBe('+12695550144');
    });
  });
}

marketplaceTest(
  'a request for access outlives the app and signs in once support approves it',
  async ({ context, service }) => {
    const phone = '+12695550155';
    await service.world.operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: null });
    // The marketplace's country speaks Tajik.
    const copy = passwordlessAccessCopy.tg;
    const openAccess = async () => {
      const page = await context.newPage();
      await page.goto('/');
      await page.getByRole('button', { name: buyerAuthText('tg', 'existing') }).click();
      return page;
    };

    const killedWhileSending = await openAccess();
    await killedWhileSending.route('**/access/request', (route) => route.abort());
    await killedWhileSending.getByLabel(copy.phone, { exact: true }).fill('+1 269 555 0155');
    // Waits for the loss itself: a page that closes lets go of a request that it still holds back.
    const sending = killedWhileSending.waitForEvent('requestfailed', (sent) => sent.url().endsWith('/access/request'));
    await killedWhileSending.getByRole('button', { name: copy.start }).click();
    const { request_id } = (await sending).postDataJSON();
    await killedWhileSending.close();

    const killedWhileWaiting = await openAccess();
    const again = killedWhileWaiting.waitForRequest('**/access/request');
    await killedWhileWaiting.getByRole('button', { name: copy.send }).click();
    expect((await again).postDataJSON()).toMatchObject({ request_id, phone });
    const supportCode = await killedWhileWaiting.getByRole('heading', { name: SUPPORT_CODE }).innerText();
    await killedWhileWaiting.close();

    const page = await openAccess();
    await expect(page.getByRole('heading', { name: supportCode })).toBeVisible();
    await service.world.operations.run('answer_access', { phone, approve: true });
    const signIn = page.getByRole('button', { name: copy.signIn, exact: true });
    expect(await signedIn(page, () => signIn.click())).toBe(phone);
  },
);

const SUPPORT_CODE = /^[A-Z2-7]{4}(-[A-Z2-7]{4}){2}$/;
