/*
 * Checks which screen the app opens with, and what may lie on top of it, after sign-ins, restarts,
 * pushes and failed starts. The tests change the service's state, then reopen or reload the page
 * and read its title. Where a screen has to survive a reload, the test first waits until the
 * navigation state is on the phone's disk.
 */
import type { Page } from '@playwright/test';
import { people } from '../local_service/accounts/people';
import { sessions } from '../local_service/accounts/sessions';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { maya, noah, type PhoneWindow, reopen, signIn } from './passenger';
import { fileOnDisk } from './phone_disk';

/**
 * Waits for the ride screen, so that what follows meets an app that has finished signing in.
 */
async function enter(page: Page, phone: string): Promise<void> {
  await signIn(page, phone);
  await expect(page).toHaveTitle('Request Ride');
}

test('a push opens its thread in a closed app, and a reload comes back to it', async ({ page, service }) => {
  await page.goto('/');
  await enter(page, maya);
  // The notice's id goes into the push and is looked for on the disk later, which ties the opened
  // screen to this very thread.
  const thread = (await service.world.operations.run('notice', { phone: maya, notice: 'documents' })) as { id: string };
  const data = { type: 'pilot_admin_message', thread_id: thread.id, target_role: 'passenger' };
  // The function runs in the browser, so the push is handed over as an argument. It can't be read
  // from the test's own scope.
  await page.evaluate((push) => (window as unknown as PhoneWindow).phone.push.launch(push), { data });
  await expect(page).toHaveTitle('Message Thread');
  // A reload before this is written could come back to the earlier screen.
  await expect.poll(() => fileOnDisk(page, 'navigationState')).toContain(thread.id);

  await page.reload();
  await expect(page).toHaveTitle('Message Thread');
  // Even after the reload there is a screen beneath the thread to go back to.
  await page.keyboard.press('Escape');
  await expect(page).toHaveTitle('Request Ride');
});

test('a running ride takes over the screen, at once and after a restart', async ({ page, service }) => {
  await page.goto('/');
  await enter(page, maya);
  // Automatic rides are turned off first, so that the added ride stays in "matching" while the app
  // restarts.
  service.world.operations.run('rides', { automatic: false });
  service.world.operations.run('add_ride', { phone: maya, status: 'matching' });
  await reopen(page);
  await expect(page).toHaveTitle('Active Ride');

  await page.reload();
  await expect(page).toHaveTitle('Active Ride');
});

test('the next passenger on a phone sees nothing of the last one', async ({ page, service }) => {
  const { world } = service;
  const popup = (phone: string) =>
    world.operations.run('reservation_popup', { phone, news: 'driver_no_show', message: `For ${phone}` });
  await page.goto('/');
  await enter(page, maya);
  // Each try sends the popup again, until one listener has been told. A popup sent before the page
  // listens reaches nobody.
  await expect.poll(() => popup(maya)).toEqual({ told: 1 });
  await expect(page.getByRole('dialog')).toContainText(`For ${maya}`);
  await expectAccessible(page);

  // The session ends on the server while the popup is still open. Reopening has to lead to the
  // sign-in with no dialog left over.
  sessions(world).endAllOf(people(world).withPhone(maya)?.id ?? '');
  await reopen(page);
  await expect(page).toHaveTitle('Passenger');
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await enter(page, noah);
  await expect.poll(() => popup(noah)).toEqual({ told: 1 });
  // Asked once, without polling: with the second passenger signed in, a popup for the first has to
  // reach nobody right away.
  expect(popup(maya)).toEqual({ told: 0 });
  await expect(page.getByRole('dialog')).toContainText(`For ${noah}`);
});

test('a start without the server keeps the screen for the next one', async ({ page, service }) => {
  await page.goto('/');
  await enter(page, maya);
  service.world.operations.run('notice', { phone: maya, notice: 'finance' });
  await reopen(page);
  await page.getByRole('button', { name: 'Open message' }).click();
  await expect(page).toHaveTitle('Message Thread');
  await expect.poll(() => fileOnDisk(page, 'navigationState')).toContain('PassengerInboxThreadScreen');

  // Refuses up to 1000 calls under /api, enough for the app's own repeats during the failed start.
  service.world.switches.add({ match: '/api/*', times: 1000, refuse: { status: 503 } });
  // Moves the page's clock one hour ahead, 3,600,000 ms, before the reload.
  await page.clock.setSystemTime(Date.now() + 3_600_000);
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('Check your connection');

  // The failed start must not have overwritten the stored screen, as the next start has to open
  // the thread again.
  service.world.switches.clear();
  await page.reload();
  await expect(page).toHaveTitle('Message Thread');
});

test('an unverified passenger hears at the start what verification opens', async ({ page }) => {
  await page.goto('/');
  await enter(page, noah);
  // The dialog belongs to a start with a signed-in passenger, so the page is reloaded after the
  // sign-in.
  await page.reload();
  await expect(page.getByRole('dialog')).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Verify account' }).click();
  await expect(page).toHaveTitle('Passenger Verification');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a verified newer release is offered once', async ({ page, service }) => {
  // The release is announced before the page is first opened, so that the very first start can
  // offer it.
  service.world.operations.run('release', { versionName: '1.4.0' });
  await page.goto('/');
  const offer = page.getByRole('dialog', { name: 'Update available' });
  await expect(offer).toContainText('1.4.0');
  await expectAccessible(page);
  await offer.getByRole('button', { name: 'Later' }).click();
  await expect(offer).toBeHidden();
});
