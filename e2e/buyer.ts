import type { Page } from '@playwright/test';
import type { LocalService } from '../local_service/server';
import { passwordlessAccessCopy } from '../src/sign_in/access/passwordless_access_copy';
import { buyerAuthText } from '../src/sign_in/buyer_auth_text';

/** From the first screen of the marketplace's edition, whose country speaks Tajik: a new phone is let in by support. */
export async function signInAsBuyer(page: Page, service: LocalService, phone: string): Promise<void> {
  const copy = passwordlessAccessCopy.tg;
  await page.goto('/');
  await page.getByRole('button', { name: buyerAuthText('tg', 'existing') }).click();
  await page.getByLabel(copy.phone, { exact: true }).fill(phone);
  const asked = page.waitForResponse('**/access/request');
  await page.getByRole('button', { name: copy.start }).click();
  await asked;
  await service.world.operations.run('answer_access', { phone, approve: true });
  await page.getByRole('button', { name: copy.signIn, exact: true }).click();
}

/** Restarts the app on a phone whose last open order is this one: for an order that the service made. */
export async function reopenOrder(page: Page, buyerId: string, orderId: string): Promise<void> {
  await page.evaluate(
    ([key, record]) =>
      new Promise((written, failed) => {
        const opening = indexedDB.open('simulated_phone');
        opening.onerror = failed;
        opening.onsuccess = () => {
          const writing = opening.result.transaction('secrets', 'readwrite');
          writing.objectStore('secrets').put(record, key);
          writing.oncomplete = () => written(null);
          writing.onerror = failed;
        };
      }),
    [`orva_production_passenger_kelvo_${buyerId}_reference_BUYER`, JSON.stringify({ id: orderId, context: 'BUYER' })],
  );
  await page.reload();
}
