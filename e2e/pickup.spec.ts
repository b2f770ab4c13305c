import type { Locator } from '@playwright/test';
import { consolidatedText } from '../src/marketplace/collection/shoppers/collection_copy';
import { type PickupTextKey, pickupText } from '../src/marketplace/ui_kit/copy/pickup_copy';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { t } from './buyer';
import { openNewOrder } from './order';

const says = (key: PickupTextKey) => pickupText('tg', key);
const BRIEFLY = { timeout: 3000 };

marketplaceTest(
  'a buyer sends a market shopper and collects from him: find, meeting, money, code',
  async ({ page, service }) => {
    const { operate } = await openNewOrder(page, service, { pickup: true, lines: 1, finds: 1 });
    const shopperShows = (name: string) =>
      (operate('pickup_side') as unknown as Array<Record<string, string>>)[0]?.[name] ?? '';
    const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
    const tick = (name: string) => page.getByRole('switch', { name }).first().check(BRIEFLY);
    const type = (subject: PickupTextKey, code: string) =>
      page.getByLabel(`${says('code')} · ${says(subject)}`).fill(shopperShows(code), BRIEFLY);

    let writes = 0;
    page.on('response', (answer) => {
      if (answer.request().method() === 'POST' && answer.url().includes('/kelvo/orders/')) writes += 1;
    });
    /** Controls are off while the page reads, and a read can begin under the finger. */
    async function send(control: Locator, prepare?: () => Promise<unknown>): Promise<void> {
      const before = writes;
      await expect(async () => {
        if (writes > before) return;
        await prepare?.();
        await control.click(BRIEFLY);
        await expect.poll(() => writes, BRIEFLY).toBeGreaterThan(before);
      }).toPass({ timeout: 30_000 });
    }

    const limits = page.getByRole('checkbox', { name: consolidatedText('tg', 'consent') });
    await expect(limits).toBeEnabled();
    await expectAccessible(page);
    await send(button(consolidatedText('tg', 'general')), () => limits.check(BRIEFLY));
    operate('order_step', { moves: 4 });
    await send(button(t('zemra.approvePurchase')), () => tick(t('zemra.purchaseConsent')));
    operate('order_step', { moves: 2 });

    await expect(page.getByRole('heading', { name: says('ready') }).last()).toBeVisible();
    await send(button(says('verifyPair')), async () => {
      await tick(says('seen'));
      await type('meeting', 'meeting_code');
    });
    await expectAccessible(page);
    await send(button(t('confirm')), () => tick(says('acceptTerms')));
    // Half a kilo of each, and a tenth of that for the collection.
    await send(button(`${says('openMoney')} · 13.26 TJS`));
    await send(button(says('sent')), () => tick(says('sent')));
    operate('order_step');
    await send(button(says('verifyMoney')), () => type('payment', 'settlement_code'));

    await send(button(says('issueGoods')), () => tick(says('issueGoods')));
    const digits = page.getByText(/^\d{6}$/);
    await expect(digits).toBeInViewport({ ratio: 1 });
    const code = await digits.textContent();
    await expect(async () => {
      await button(says('showGoods')).click(BRIEFLY);
      await expect(page.getByRole('dialog')).toBeVisible(BRIEFLY);
    }).toPass();
    await expectAccessible(page);
    operate('pickup_enter_code', { code });
    await expect(page.getByRole('heading', { name: says('received') })).toBeVisible();
    await expect(page.getByRole('dialog')).toBeHidden();
  },
);
