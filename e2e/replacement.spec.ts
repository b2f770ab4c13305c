/*
 * Brings a one-line order to the point where the courier refuses the line, chooses pears instead,
 * and follows them through cash and the door code to the receipt. Presses in the page alternate
 * with operations that move the order in the service. The terms are agreed to twice, because a
 * changed quantity needs a new price and a new tick. At the end a problem is opened from the
 * receipt, to see that it names the new goods.
 */
import { buyerIssueTitle, termsText } from '../src/marketplace/buyer/problems/problem_copy';
import { receiptText } from '../src/marketplace/collection/receipt/receipt_text';
import { completionText } from '../src/marketplace/ui_kit/copy/completion_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { pressUntil, t } from './buyer';
import { openNewOrder } from './order';

const title = (page: 'problem' | 'terms') => buyerIssueTitle('tg', page);
const tajik = {
  details: 'Тафсилоти фармоиш',
  howToReceive: 'Фармоишро чӣ тавр гиред',
  searching: 'Курйер меҷӯем.',
  pears: 'Нок',
  checkGoods: 'Молро санҷед',
  getCode: 'Гирифтани рамзи қабул',
  showCode: 'Нишон додани рамзи шахсии ман',
  completed: 'Харид анҷом ёфт',
};

marketplaceTest('a refused line is replaced, and the new goods reach the receipt', async ({ page, service }) => {
  marketplaceTest.slow();
  const { operate } = await openNewOrder(page, service, { lines: 1, family: 'B' });
  // The first match is taken because Playwright refuses to act on a locator that fits several
  // elements.
  const button = (name: string) => page.getByRole('button', { name, exact: true }).first();
  const text = (shown: string | RegExp) => page.getByText(shown).first();

  operate('order_step', { moves: 3 });
  await pressUntil(button(tajik.details), button(t('requestQuote')));
  await pressUntil(button(t('requestQuote')), button(t('acceptQuote')));
  await pressUntil(button(t('acceptQuote')), button(t('chooseRoute')));
  await pressUntil(button(t('chooseRoute')), button(t('consentPlan')));
  await pressUntil(button(t('consentPlan')), button(t('requestCourier')));
  await pressUntil(button(t('requestCourier')), text(tajik.searching));
  operate('order_step');
  operate('courier_refuses_line');

  await pressUntil(button(completionText('tg', 'problems')), page.getByRole('heading', { name: title('problem') }));
  await pressUntil(button(t('viewEvidence')), page.getByRole('img', { name: t('viewEvidence') }).first());
  await expectAccessible(page);

  // The offer's name is the opening button's name with the goods added. Both are matched exactly,
  // so neither press can hit the other.
  const offer = button(`${t('chooseReplacement')} · ${tajik.pears}`);
  await pressUntil(button(t('chooseReplacement')), offer);
  await expectAccessible(page);

  const terms = page.getByRole('dialog', { name: title('terms') });
  const quantity = terms.getByLabel(t('quantity'));
  const agree = async () => {
    // Waiting for an empty checkbox shows that the tick wasn't carried over from an earlier
    // quantity.
    await pressUntil(button(t('previewExposure')), terms.getByRole('checkbox', { checked: false }));
    await pressUntil(terms.getByRole('checkbox'), terms.getByRole('checkbox', { checked: true }));
  };
  await pressUntil(offer, terms);
  await expect(quantity).toHaveValue('0.5');
  await agree();
  // A new quantity takes the price and the tick away, but not the keyboard.
  await button(termsText('tg', 'change')).click();
  // Typed with a decimal comma, though the value shown before has a point.
  await quantity.fill('1,5');
  await expect(quantity).toBeFocused();
  await expect(button(t('confirmReplacement'))).toBeDisabled();
  await agree();
  await expectAccessible(page);
  await pressUntil(button(t('confirmReplacement')), button(tajik.details));

  operate('order_step', { moves: 9 });
  const cash = button(t('cash.reportHanded'));
  await pressUntil(button(tajik.howToReceive), cash);
  // The first round waits for one waiting notice and the second for two at once, so the notice of
  // the first payment can't satisfy the second.
  for (const card of [0, 1]) await pressUntil(cash, page.getByText(t('cash.waitingCourier')).nth(card));
  operate('order_step', { moves: 3 });
  await expect(page.getByRole('heading', { name: tajik.checkGoods })).toBeVisible();
  const digits = text(/^\d{6}$/);
  await pressUntil(button(tajik.getCode), button(tajik.showCode));
  await pressUntil(button(tajik.showCode), digits);
  // The courier enters the digits read from the buyer's screen, so a wrong code on show would stop
  // the handover.
  operate('delivery_enter_code', { code: await digits.textContent() });
  await expect(page.getByRole('heading', { name: tajik.completed })).toBeVisible();
  await expect(text(tajik.pears)).toBeVisible();

  const report = page.getByRole('dialog', { name: title('problem') });
  await pressUntil(button(receiptText('tg', 'problem')), report);
  await expect(report).toContainText(tajik.pears);
  await expectAccessible(page);
});
