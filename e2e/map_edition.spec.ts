import type { Page } from '@playwright/test';
import { requiredPerson } from '../local_service/accounts/people';
import type { Ride } from '../local_service/rides/ride';
import { goOnUntil } from '../local_service/rides/ride_life';
import { rides } from '../local_service/rides/rides';
import { buyerAuthText } from '../src/sign_in/buyer_auth_text';
import { buyerText } from '../src/sign_in/buyer_text';
import { expect, marketplaceTest, test } from './app_test';
import { startAbroad } from './buyer';
import { button, comeHome, home, maya, planTripToSchool, reopen, signIn } from './passenger';

const graphs = '**/map-pack/files/**/graph.tar';

/** The map comes, but its street graph doesn't. Resolves with the first one that is asked for. */
const holdGraphs = (page: Page) =>
  new Promise<string>((resolve) => void page.route(graphs, (route) => resolve(route.request().url())));

type TileWindow = { drawnEdition?: string };

/** Notes of which edition the map last read a tile from the phone's disk. */
const watchTiles = (page: Page) =>
  page.addInitScript(() => {
    const { get } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.get = function (key) {
      const edition = /map-pack\/[A-Z]+\/([^/]+)\/tiles\/\d+\/\d+\/\d+\.pbf$/.exec(String(key))?.[1];
      if (edition) (window as TileWindow).drawnEdition = edition;
      return get.call(this, key);
    };
  });
const drawnEdition = (page: Page) => page.evaluate(() => (window as TileWindow).drawnEdition);

test('after a ride and after a restart the earlier map does, and the newer one takes over once it is there', async ({
  page,
  service,
}) => {
  service.world.operations.run('rides', { automatic: false, phone: maya });
  await watchTiles(page);
  await comeHome(page);
  await planTripToSchool(page);
  await button(page, 'Request').click();
  await expect(page).toHaveTitle('Active Ride');
  service.world.operations.run('renew_maps', { keepVersion: false });
  const asked = holdGraphs(page);
  goOnUntil(rides(service.world), rides(service.world).of(requiredPerson(service.world, maya))[0] as Ride, 'completed');
  await button(page, 'Cash handed over').click({ timeout: 30_000 });
  await button(page, 'Submit rating').click();
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
  // The home screen opens with the last answer, and the check behind it takes a moment.
  await page.waitForTimeout(4000);
  await expect(button(page, 'Confirm pickup location')).toBeVisible();

  await page.reload();
  await expect(button(page, 'Confirm pickup location')).toBeVisible({ timeout: 30_000 });
  expect(await asked).toContain('/US/2026.2/');
  await reopen(page);
  await expect(button(page, 'Confirm pickup location')).toBeVisible({ timeout: 30_000 });
  await expect.poll(() => drawnEdition(page)).toBe('2026.1');
  // This lets go what is held, too.
  await page.unroute(graphs);
  await expect.poll(() => drawnEdition(page), { timeout: 60_000 }).toBe('2026.2');
  await expect(button(page, 'Confirm pickup location')).toBeVisible();
});

test('a map in one piece is renewed behind the home screen, too', async ({ page, service }) => {
  await watchTiles(page);
  await startAbroad(page, { lat: 41.3111, lon: 69.2797 });
  await page.goto('/');
  await signIn(page);
  await button(page, 'Continue').click();
  await button(page, 'Download Map Pack').click();
  await expect.poll(() => drawnEdition(page), { timeout: 60_000 }).toBe('2026.1');
  const newer = '**/map-pack/files/UZ/2026.2/**';
  await page.route(newer, (route) => route.fulfill({ status: 404 }));
  service.world.operations.run('renew_maps', { keepVersion: false });
  const asked = page.waitForRequest(newer);
  await page.reload();
  await expect(button(page, 'Confirm pickup location')).toBeVisible({ timeout: 30_000 });
  await asked;
  await expect.poll(() => drawnEdition(page)).toBe('2026.1');
  await page.unroute(newer);
  await reopen(page);
  await expect.poll(() => drawnEdition(page), { timeout: 60_000 }).toBe('2026.2');
  await expect(button(page, 'Confirm pickup location')).toBeVisible();
});

marketplaceTest(
  'the shop opens with the earlier street graph, and fetches the renewed one',
  async ({ page, service }) => {
    await startAbroad(page);
    await page.goto('/');
    await page.getByPlaceholder(buyerAuthText('tg', 'phoneHint')).fill('900000157');
    await page.getByLabel(buyerAuthText('tg', 'name'), { exact: true }).fill('Мадина');
    await button(page, buyerAuthText('tg', 'create')).click();
    await button(page, buyerText('tg', 'browse')).first().click();
    await button(page, 'Боргирии харита ва масирҳо').click();
    const shop = button(page, /Фаровон/).first();
    await expect(shop).toBeVisible({ timeout: 60_000 });
    service.world.operations.run('renew_maps', { keepVersion: true });
    const renewed = page.waitForRequest('**/map-pack/files/TJ/**/graph.tar');
    await page.reload();
    await expect(shop).toBeVisible({ timeout: 30_000 });
    // The phone is abroad, and nobody is asked to download it.
    await renewed;
  },
);
