/*
 * Leads one new buyer from registration to a finished order on a single page. Each step starts
 * from the screen and the data that the one before it left, so their order can't be changed. On
 * the way the replies to two writes are lost and the session's token runs out, and the buyer must
 * still keep what was entered. The last check reads the orders from the service itself and not
 * from the screen.
 */
import { orders } from '../local_service/marketplace/orders/orders';
import { cartCopy } from '../src/marketplace/buyer/basket/cart_copy';
import { checkoutText, orderCopy } from '../src/marketplace/buyer/checkout/order_copy';
import { pickupText } from '../src/marketplace/ui_kit/copy/pickup_copy';
import { shoppingCopy } from '../src/marketplace/ui_kit/copy/shopping_copy';
import { buyerAuthText } from '../src/sign_in/buyer_auth_text';
import { buyerText } from '../src/sign_in/buyer_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { pressUntil, startAbroad, t } from './buyer';
import { profileSteps } from './profile';

marketplaceTest('a newcomer registers, proves the phone, saves an address and orders', async ({ page, service }) => {
  const { world } = service;
  const phone = '+992900000157';
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first();
  const radio = (name: string) => page.getByRole('radio', { name, exact: true });
  const profile = profileSteps(page);
  const consent = page.getByRole('checkbox');
  const confirm = button(orderCopy('tg', 'confirmGoods'));
  // Not the service's switch: Chromium sends a request again by itself when its connection closes.
  const loseReply = (path: string) =>
    page.route(path, async (route) => {
      // A POST reaches the service and takes effect there, but the page sees a failed request. The
      // route stays in place, so a repeated POST loses its reply too, and the app has to learn the
      // outcome in some other way. Other methods pass, which leaves it free to read.
      if (route.request().method() !== 'POST') return route.continue();
      await route.fetch();
      await route.abort();
    });

  await marketplaceTest.step('registers and fills a basket', async () => {
    await startAbroad(page);
    await page.goto('/');
    // Cuts off "+992", so that 900000157 is typed.
    await page.getByPlaceholder(buyerAuthText('tg', 'phoneHint')).fill(phone.slice(4));
    await page.getByLabel(buyerAuthText('tg', 'name'), { exact: true }).fill('Мадина');
    await button(buyerAuthText('tg', 'create')).click();
    await button(buyerText('tg', 'browse')).click();
    await button('Боргирии харита ва масирҳо').click();
    await button(/Фаровон/).click();
    await button(/^Интихоб · /).click();
    // The app finds out by itself that the product was added, and leaves the buyer where they are.
    await loseReply('**/baskets/*/lines');
    await button(/^Ба сабад/).click();
    await expect(page.getByText(cartCopy('tg', 'added'))).toBeVisible();
    await button(shoppingCopy('tg', 'back')).click();
    await page.getByRole('tab', { name: 'Сабад' }).click();
    await expect(page.locator('img[src^="data:image/jpeg"]')).toHaveCount(1);
    // Typed with a decimal comma; the order at the end must hold it as "2.5".
    await page.getByRole('textbox').fill('2,5');
    await page.keyboard.press('Enter');
    const delivery = radio(pickupText('tg', 'delivery'));
    // Moving on is pressed again until the next screen's control shows, because a press can fall
    // into the moment when the page is reading again after a write.
    await pressUntil(button(cartCopy('tg', 'continue')), delivery);
    await pressUntil(delivery, consent);
    await expectAccessible(page);
  });

  await marketplaceTest.step('is led to the profile, and back into the checkout', async () => {
    await expect(confirm).toBeDisabled();
    await button(orderCopy('tg', 'verifyPhone')).click();
    await profile.saveFirstProfile();
    await profile.provePhone(service, phone, true);
    await pressUntil(button(cartCopy('tg', 'change')), button(profile.t('addAddress')));
    await button(profile.t('addAddress')).click();
    await profile.beginAddress();
    await profile.finishAddress();
    await profile.back();
    const home = page.getByText(/, 12$/);
    await pressUntil(button(cartCopy('tg', 'change')), home);
    await home.click();
  });

  await marketplaceTest.step('keeps all that is typed and ticked over a renewed token', async () => {
    await button(orderCopy('tg', 'details')).click();
    await radio(t('recipient.third')).click();
    await page.getByPlaceholder(checkoutText('tg', 'name')).fill('Нигина');
    await page.getByPlaceholder(checkoutText('tg', 'phone')).fill('+992900000001');
    await page.getByPlaceholder(checkoutText('tg', 'time')).fill('18:00');
    await consent.click();
    await page.getByLabel(orderCopy('tg', 'comment')).fill('Дарвозаи сабз');
    // Writing the comment has taken back the consent given two lines earlier, so it is ticked a
    // second time. It is this second tick that must outlast the renewal of the token.
    await expect(consent).not.toBeChecked();
    await consent.click();

    world.operations.run('expire_tokens');
    // The wait begins before the press that sets off the renewal: a reply that came before anyone
    // listened would be missed, and the step would hang until its timeout.
    const renewed = page.waitForResponse((reply) => reply.url().includes('resume') && reply.ok());
    await button(t('map.previewRoute')).click();
    await renewed;
    await expect(page.getByText(t('map.routeEstimateOnly'))).toBeVisible();
    await expect(page.getByLabel(orderCopy('tg', 'comment'))).toHaveValue('Дарвозаи сабз');
    await expect(consent).toBeChecked();
    await expectAccessible(page);
  });

  await marketplaceTest.step('gets one order though the reply to its confirmation is lost', async () => {
    await loseReply('**/baskets/*/confirm');
    await confirm.click();
    await expect(page.getByRole('heading', { name: orderCopy('tg', 'yourOrder') })).toBeVisible();
    // Matching against a list also fixes its length, so a second order from a repeated
    // confirmation would fail here, even with the same contents.
    expect(orders(world).all).toMatchObject([
      {
        lines: [{ quantity: '2.5' }],
        life: { recipient: { name: 'Нигина', timing: '18:00' }, destination: { instructions: 'Дарвозаи сабз' } },
      },
    ]);
  });
});
