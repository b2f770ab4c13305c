/*
 * Follows one listing from its publication to the handover, with the seller and the buyer on two
 * pages that stay open side by side. The steps depend on each other: what one page does has to
 * show up on the other, and the service's operations move the parts that neither page plays.
 * Labels on the buyer's page are Tajik, partly taken from the app's own copy, while the seller's
 * page is opened in English. The last step ends in the same handOverByCode as the seller's pickup
 * test.
 */
import { BAHOR } from '../local_service/marketplace/business/businesses';
import { newestOrderOf } from '../local_service/marketplace/order_life/order_operations';
import { cartCopy } from '../src/marketplace/buyer/basket/cart_copy';
import { orderCopy } from '../src/marketplace/buyer/checkout/order_copy';
import { pickupText } from '../src/marketplace/ui_kit/copy/pickup_copy';
import { buyerText } from '../src/sign_in/buyer_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { pressUntil, signInAsBuyer, t } from './buyer';
import { publishListing } from './listing';
import { openWorkbench } from './open_workbench';
import { handOverByCode } from './seller_pickup';

marketplaceTest(
  'a seller’s new listing is ordered, prepared and handed over by code',
  async ({ page, context, service }) => {
    const { step } = marketplaceTest;
    const phone = '+992900000158';
    const title = 'Себи Ховалинг';
    // The phone is a default that the input may override, as the input is spread last.
    const operate = (name: string, input = {}) => service.world.operations.run(name, { phone, ...input });
    // A function rather than a value: the order doesn't exist yet, and each later call looks up
    // the newest one again.
    const life = () => newestOrderOf(service.world, phone);
    // The second page belongs to the seller and the fixture's page to the buyer, hence sells and
    // buys below.
    const stall = await context.newPage();
    // "exact" counts for plain strings only. A regular expression is matched as it is written.
    const sells = (name: string | RegExp) => stall.getByRole('button', { name, exact: true }).first();
    const buys = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first();

    await step('the seller publishes', async () => {
      const point = BAHOR.pointIds[1] ?? '';
      await openWorkbench(stall, service, { page: 'seller', as: 'owner', language: 'en', point });
      await publishListing(stall, { title, price: '14.50' });
      // The seller's page is left on the empty Orders tab. It isn't reloaded before the order is
      // looked for there, so the page has to bring the order in by itself.
      await pressUntil(stall.getByRole('tab', { name: 'Orders' }), stall.getByText('Nothing to show yet'));
    });

    await step('the buyer finds it and orders', async () => {
      // This one is awaited because the passenger has to exist before the market profile is added
      // and the buyer signs in.
      await operate('add_passenger', { fullName: 'Iris Vale', password: null, countryCode: 'TJ' });
      operate('market_profile');
      await signInAsBuyer(page, service, phone);
      await buys(buyerText('tg', 'browse')).click();
      await buys('Боргирии харита ва масирҳо').click();
      await buys('Каталог').click();
      await page.getByRole('textbox').fill('Ховалинг');
      await page.getByRole('textbox').press('Enter');
      await buys(`Интихоб · ${title}`).click();
      await pressUntil(buys(/^Ба сабад/), page.getByText(cartCopy('tg', 'added')));
      const delivery = page.getByRole('radio', { name: pickupText('tg', 'delivery'), exact: true });
      const consent = page.getByRole('checkbox');
      await pressUntil(buys(cartCopy('tg', 'continue')), delivery);
      // The checkbox appearing shows that delivery has been taken. It is ticked only after the
      // address has been chosen.
      await pressUntil(delivery, consent);
      // Finds the address by its ending: a text that closes with ", 12" matches, one that closes
      // with ", 121" doesn't.
      const home = page.getByText(/, 12$/);
      await pressUntil(buys(cartCopy('tg', 'change')), home);
      await home.click();
      await consent.click();
      await pressUntil(
        buys(orderCopy('tg', 'confirmGoods')),
        page.getByRole('heading', { name: orderCopy('tg', 'yourOrder') }),
      );
      operate('order_pause');
    });

    await step('the seller accepts and prepares', async () => {
      // The entry in the list has a name that goes on after "Open order #" and has to carry the
      // price from the publishing step. The exact "Open order" pressed below can't match that
      // entry.
      await expect(sells(/^Open order #/)).toContainText('14.50 TJS');
      await expectAccessible(stall);
      await pressUntil(sells('Open order'), sells('Accept exact portion'));
      await expectAccessible(stall);
      const quantity = stall.getByLabel('Actual prepared quantity');
      await pressUntil(sells('Accept exact portion'), quantity);
      // 99 is more than the page accepts, and the refusal has to be in view. The right quantity
      // follows below.
      await quantity.fill('99');
      // The page's next read takes the message away.
      await expect(async () => {
        await sells('Save preparation facts').click({ timeout: 3000 });
        await expect(stall.getByText(/^Quantity is outside/)).toBeInViewport({ timeout: 3000 });
      }).toPass();
      // Takes the ordered quantity from the service, so that what is prepared equals what was
      // ordered.
      await quantity.fill(life().lines[0]?.quantity ?? '');
      await stall.getByLabel('Package count').fill('2');
      // The two labels, separated by a comma, go with the package count of 2.
      await stall.getByLabel(/^Package labels/).fill('Red box, Blue box');
      await expectAccessible(stall);
      // The goal is an enabled "Order ready". Seeing the button isn't enough, as it may stand
      // there disabled until the facts are saved.
      await pressUntil(
        sells('Save preparation facts'),
        stall.getByRole('button', { name: 'Order ready', disabled: false }),
      );
      await pressUntil(sells('Order ready'), stall.getByText('The pickup details will appear here automatically.'));
    });

    await step('the buyer transfers the money and asks for a courier', async () => {
      // Each press is repeated until the control for the next one shows, so the chain keeps its
      // order: the transfer is reported first, then come the quote, the route, the consent and the
      // courier.
      await pressUntil(buys('Тафсилоти фармоиш'), buys(t('transfer.sent')));
      await pressUntil(buys(t('transfer.sent')), page.getByText(t('transfer.doNotRepeat')).first());
      await pressUntil(buys(t('requestQuote')), buys(t('acceptQuote')));
      await pressUntil(buys(t('acceptQuote')), buys(t('chooseRoute')));
      await pressUntil(buys(t('chooseRoute')), buys(t('consentPlan')));
      await pressUntil(buys(t('consentPlan')), buys(t('requestCourier')));
      await pressUntil(buys(t('requestCourier')), page.getByText('Курйер меҷӯем.').first());
      operate('order_step');
    });

    await step('the seller confirms the money and hands over', async () => {
      await expect(sells('Release this order')).toBeVisible();
      // The receipt is confirmed from the additional actions, before the handover. The same button
      // is pressed once more afterwards, so that handOverByCode can start from "Release this
      // order".
      await sells('Additional actions').click();
      await pressUntil(sells('Money received'), stall.getByText('Seller confirmed actual receipt').first());
      await sells('Additional actions').click();
      await handOverByCode(stall, service);
      await expect(stall.getByRole('heading', { name: 'Order history' })).toBeVisible();
      await expectAccessible(stall);
      // toMatchObject ignores other fields, but the array has to have the same length, so this
      // also proves that the order has exactly one portion.
      expect(life()).toMatchObject({ portions: [{ status: 'HANDED_OVER' }], assignment: { state: 'DEPARTED_MARKET' } });
    });
  },
);
