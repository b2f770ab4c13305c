// The Android bundle as it ships, on React Native's own code, without a browser.
import { resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { test as base, expect } from '@playwright/test';
import { type LocalService, startLocalService } from '../local_service/server';
import { passwordlessAccessCopy } from '../src/sign_in/access/passwordless_access_copy';
import { buyerAuthText } from '../src/sign_in/buyer_auth_text';
import { buyerText } from '../src/sign_in/buyer_text';
import { sharedCopy } from '../src/visual_kit/entry/shared_copy';
import { openPhone } from './phone/open_phone';

const test = base.extend<{ service: LocalService }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures that are needed from this pattern.
  service: async ({}, use) => {
    // The marketplace's address answers beside the browser's app.
    const service = await startLocalService({ port: 0, staticFolder: resolve('dist/web') });
    await use(service);
    await service.close();
  },
});

const passengerPhone = { language: 'en-US', place: { latitude: 30.332, longitude: -81.6557 } } as const;

async function comeHome(phone: ReturnType<typeof openPhone>): Promise<void> {
  await phone.press('I already have an account');
  await phone.type(/^Phone number/, '2695550100');
  await phone.type('Password', 'rivers');
  await phone.press('Sign in');
  await phone.press('Continue');
  await phone.finishMap();
  await phone.see('You are here');
}

test('a passenger signs in, gets the map, moves it and orders a ride', async ({ service }) => {
  const phone = openPhone(service, 'passenger', passengerPhone);
  await comeHome(phone);
  await phone.press('Confirm pickup location');
  // A drag during the app's own flight over the map comes to nothing.
  const drag = async () => {
    await phone.dragMap(-81.645, 30.34);
    return phone.texts();
  };
  await expect.poll(drag, { timeout: 30_000, intervals: [3000] }).toContain('11th Avenue, Three Rivers');
  await phone.see(/^Economy · .* USD$/);
  await phone.type('Where to go?', 'Three Rivers High School');
  await phone.press(/^Three Rivers High School/);
  await phone.press('Confirm Drop-off');
  await phone.press(/Choose payment method/);
  await phone.press(/Cash/);
  await phone.press('Request');
  await phone.see('Driver is on the way');
  expect(phone.errors).toEqual([]);
  phone.close();
});

const DOUBLE_TAP_MS = 150;

async function staysAway(phone: ReturnType<typeof openPhone>, text: string): Promise<void> {
  await wait(500);
  expect(phone.texts()).not.toContain(text);
}

test('the second tap of a double tap presses nothing that the first has brought', async ({ service }) => {
  const place = { latitude: 38.5737, longitude: 68.7738 };
  const phone = openPhone(service, 'marketplace', { language: 'tg-TJ', place });
  const next = sharedCopy('tg', 'continue');
  const tapTwice = async (first: string | RegExp, second: string) => {
    const atMs = performance.now();
    await phone.tap(first, atMs);
    await phone.tap(second, atMs + DOUBLE_TAP_MS);
    await wait(500);
  };
  await tapTwice(/ · Тоҷикӣ/, next);
  expect(phone.texts()).toContain(next);
  // In a window, too, a tap beside the button isn't held against the next.
  await tapTwice(sharedCopy('tg', 'languageTitle'), next);
  expect(phone.texts()).not.toContain(next);
  expect(phone.errors).toEqual([]);
  phone.close();
});

test('whoever misses a button by a little presses it with the next tap', async ({ service }) => {
  const phone = openPhone(service, 'passenger', passengerPhone);
  const missed = performance.now();
  await phone.tap('Passenger', missed);
  await phone.tap('I already have an account', missed + DOUBLE_TAP_MS);
  await phone.see('Forgot password?');
  expect(phone.errors).toEqual([]);
  phone.close();
});

test('the tap after a dialog’s button presses nothing below it', async ({ service }) => {
  const phone = openPhone(service, 'passenger', passengerPhone);
  await phone.press('Create passenger account');
  await phone.agree();
  await phone.tap('I already have an account');
  await staysAway(phone, 'Forgot password?');
  await phone.tap('I already have an account');
  await phone.see('Forgot password?');
  expect(phone.errors).toEqual([]);
  phone.close();
});

test('a passenger comes home without Google’s services', async ({ service }) => {
  const phone = openPhone(service, 'passenger', { ...passengerPhone, hasGoogle: false });
  await comeHome(phone);
  expect(phone.errors).toEqual([]);
  phone.close();
});

test('a buyer is let in, finds goods and fills a basket', async ({ service }) => {
  const number = '+992900000156';
  const copy = passwordlessAccessCopy.tg;
  const place = { latitude: 38.5737, longitude: 68.7738 };
  const phone = openPhone(service, 'marketplace', { language: 'tg-TJ', place });
  await service.world.operations.run('add_passenger', { phone: number, fullName: 'Iris Vale', password: null });
  await phone.press(buyerAuthText('tg', 'existing'));
  await phone.type(copy.phone, number);
  await phone.press(copy.start);
  await phone.see(copy.shareCode);
  await service.world.operations.run('answer_access', { phone: number, approve: true });
  await phone.see(copy.confirmed);
  await phone.see(number);
  await phone.press(copy.signIn);
  await phone.press(buyerText('tg', 'browse'));
  await phone.press('Каталог');
  await phone.press(/^Интихоб · /);
  await phone.press(/^Ба сабад/);
  await phone.see('Ба сабад илова шуд.');
  expect(phone.errors).toEqual([]);
  phone.close();
});
