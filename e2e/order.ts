import type { Page } from '@playwright/test';
import type { LocalService } from '../local_service/server';
import { buyerText } from '../src/sign_in/buyer_text';
import { signInAsBuyer } from './buyer';

const phone = '+992900000156';

/** A new buyer opens, from the list, an order that the service made. Its sellers and courier move only by steps. */
export async function openNewOrder(page: Page, service: LocalService, terms = {}) {
  const operate = (name: string, input = {}) =>
    service.world.operations.run(name, { phone, ...input }) as { order: string; next: string[] };
  await operate('add_passenger', { fullName: 'Iris Vale', password: null, countryCode: 'TJ' });
  const { order } = operate('market_order', terms);
  operate('order_pause');
  await signInAsBuyer(page, service, phone);
  await page.getByRole('button', { name: buyerText('tg', 'browse') }).click();
  await page.getByRole('button', { name: 'Боргирии харита ва масирҳо' }).click();
  await page.getByRole('tab', { name: 'Фармоишҳо' }).click();
  await page
    .getByRole('button', { name: order.slice(-8) })
    .first()
    .click();
  return { order, operate };
}
