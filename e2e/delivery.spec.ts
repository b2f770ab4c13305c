import { receiptText } from '../src/marketplace/collection/receipt/receipt_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { pressUntil, t } from './buyer';
import { openNewOrder } from './order';

const tajik = {
  details: 'Тафсилоти фармоиш',
  searching: 'Курйер меҷӯем.',
  checkGoods: 'Молро санҷед',
  minutesLeft: /Тақрибан \d+ дақ то суроға/,
  getCode: 'Гирифтани рамзи қабул',
  completed: 'Харид анҷом ёфт',
  myOrders: 'Фармоишҳои ман',
};

marketplaceTest.use({ secondTapMs: 150 });

marketplaceTest('a delivery goes from the order to its receipt', async ({ page, service }) => {
  const { operate } = await openNewOrder(page, service, { lines: 6 });
  const button = (name: string) => page.getByRole('button', { name, exact: true }).first();
  const text = (shown: string | RegExp) => page.getByText(shown).first();

  await expect(button(tajik.details)).toBeVisible();
  operate('order_step', { moves: 2 });
  await expect(page.getByRole('tablist')).toBeVisible();
  await expectAccessible(page);

  await pressUntil(button(tajik.details), button(t('transfer.sent')));
  await expect(page.getByRole('tablist')).toBeHidden();
  await button(t('transfer.copy.AMOUNT')).click();
  // A click that the page didn't take at first leaves the button at the lower edge. The message stands between the two.
  await button(t('transfer.sent')).scrollIntoViewIfNeeded();
  await expect(text(t('transfer.copied.AMOUNT'))).toBeInViewport();
  await pressUntil(button(t('transfer.sent')), text(t('transfer.doNotRepeat')));
  operate('order_step', { moves: 2 });
  await expect(text(t('transfer.pickupOnly'))).toBeVisible();
  await pressUntil(button(t('requestQuote')), button(t('acceptQuote')));
  await pressUntil(button(t('acceptQuote')), button(t('chooseRoute')));
  await pressUntil(button(t('chooseRoute')), button(t('consentPlan')));
  await pressUntil(button(t('consentPlan')), button(t('requestCourier')));
  await pressUntil(button(t('requestCourier')), text(tajik.searching));

  operate('order_step', { moves: 3 });
  await expect(text(tajik.minutesLeft)).toBeVisible();
  await expectAccessible(page);
  operate('order_step', { moves: 2 });
  await pressUntil(button(t('markSent')), text(t('state.PAYER_REPORTED_SENT')));
  operate('order_step', { moves: 2 });

  await expect(page.getByRole('heading', { name: tajik.checkGoods })).toBeInViewport();
  const digits = page.getByText(/^\d{6}$/);
  await pressUntil(button(tajik.getCode), digits);
  const code = await digits.textContent();
  await expectAccessible(page);
  // The page reads again under the code, which stays.
  const read = page.waitForResponse(/\/delivery\?/);
  operate('order_state');
  await read;
  await expect(digits).toBeVisible();

  operate('delivery_enter_code', { code });
  await expect(page.getByRole('heading', { name: tajik.completed })).toBeVisible();
  await expect(digits).toBeHidden();
  // The final sum comes with the page's read, which is later than the receipt's own.
  await expect(text(receiptText('tg', 'cost'))).toBeVisible();
  await pressUntil(button(tajik.myOrders), page.getByRole('tablist'));
});
