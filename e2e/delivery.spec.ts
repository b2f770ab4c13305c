import { tgActionTexts } from '../src/localisation/action_texts/tg';
import { tgMarketplaceTexts } from '../src/marketplace/catalogue/texts/tg';
import { receiptText } from '../src/marketplace/collection/receipt/receipt_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { openNewOrder } from './order';

const texts: Record<string, string> = { ...tgMarketplaceTexts, ...tgActionTexts };
const t = (key: string) => texts[`kelvo.${key}`] ?? key;
const tajik = {
  details: 'Тафсилоти фармоиш',
  minutesLeft: /Тақрибан \d+ дақ то суроға/,
  getCode: 'Гирифтани рамзи қабул',
  showCode: 'Нишон додани рамзи шахсии ман',
  completed: 'Харид анҷом ёфт',
  myOrders: 'Фармоишҳои ман',
};

marketplaceTest('a delivery goes from the order to its receipt', async ({ page, service }) => {
  const { operate } = await openNewOrder(page, service, { lines: 1 });
  const button = (name: string) => page.getByRole('button', { name, exact: true }).first();
  const text = (shown: string | RegExp) => page.getByText(shown).first();

  await expect(button(tajik.details)).toBeVisible();
  operate('order_step', { moves: 2 });
  await expect(page.getByRole('tablist')).toBeVisible();
  await expectAccessible(page);

  await button(tajik.details).click();
  await expect(page.getByRole('tablist')).toBeHidden();
  for (const key of ['requestQuote', 'acceptQuote', 'chooseRoute', 'consentPlan', 'transfer.sent'])
    await button(t(key)).click();
  await expect(text(t('transfer.doNotRepeat'))).toBeVisible();
  operate('order_step', { moves: 2 });
  await expect(text(t('transfer.pickupOnly'))).toBeVisible();
  await button(t('requestCourier')).click();
  await expect.poll(() => operate('order_state').next).toHaveLength(1);

  operate('order_step', { moves: 3 });
  await expect(text(tajik.minutesLeft)).toBeVisible();
  await expectAccessible(page);

  operate('order_step', { moves: 2 });
  await button(t('markSent')).click();
  await expect(text(t('state.PAYER_REPORTED_SENT'))).toBeVisible();
  operate('order_step', { moves: 2 });

  await button(tajik.getCode).click();
  await button(tajik.showCode).click();
  const digits = page.getByText(/^\d{6}$/);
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
  await button(tajik.myOrders).click();
  await expect(page.getByRole('tablist')).toBeVisible();
});
