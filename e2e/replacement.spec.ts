import { tgActionTexts } from '../src/localisation/action_texts/tg';
import { buyerIssueTitle, completionText, termsText } from '../src/marketplace/buyer/problems/problem_copy';
import { tgMarketplaceTexts } from '../src/marketplace/catalogue/texts/tg';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { openNewOrder } from './order';

const texts: Record<string, string> = { ...tgMarketplaceTexts, ...tgActionTexts };
const t = (key: string) => texts[`kelvo.${key}`] ?? key;
const tajik = {
  details: 'Тафсилоти фармоиш',
  pears: 'Нок',
  getCode: 'Гирифтани рамзи қабул',
  showCode: 'Нишон додани рамзи шахсии ман',
  completed: 'Харид анҷом ёфт',
};

marketplaceTest('a refused line is replaced, and the new goods reach the receipt', async ({ page, service }) => {
  marketplaceTest.slow();
  const { operate } = await openNewOrder(page, service, { lines: 1, family: 'B' });
  const button = (name: string) => page.getByRole('button', { name, exact: true }).first();
  const text = (shown: string | RegExp) => page.getByText(shown).first();

  operate('order_step', { moves: 3 });
  await button(tajik.details).click();
  for (const key of ['requestQuote', 'acceptQuote', 'chooseRoute', 'consentPlan', 'requestCourier'])
    await button(t(key)).click();
  await expect.poll(() => operate('order_state').next).toHaveLength(1);
  operate('order_step');
  operate('courier_refuses_line');

  await button(completionText('tg', 'problems')).click();
  await button(t('viewEvidence')).click();
  await expect(page.getByAltText(t('viewEvidence'))).toBeAttached();
  await expectAccessible(page);

  await button(t('chooseReplacement')).click();
  const offer = button(`${t('chooseReplacement')} · ${tajik.pears}`);
  await expect(offer).toBeVisible();
  await expectAccessible(page);
  await offer.click();

  const terms = page.getByRole('dialog', { name: buyerIssueTitle('tg', 'terms') });
  const quantity = terms.getByLabel(t('quantity'));
  await expect(quantity).toHaveValue('0.5');
  await button(t('previewExposure')).click();
  await terms.getByRole('checkbox').click();
  // A new quantity takes the price and the tick away, but not the keyboard.
  await button(termsText('tg', 'change')).click();
  await quantity.fill('1,5');
  await expect(quantity).toBeFocused();
  await expect(button(t('confirmReplacement'))).toBeDisabled();
  await button(t('previewExposure')).click();
  await terms.getByRole('checkbox', { checked: false }).click();
  await expectAccessible(page);
  await button(t('confirmReplacement')).click();

  await button(tajik.details).click();
  operate('order_step', { moves: 9 });
  const cash = page.getByRole('button', { name: t('cash.reportHanded') });
  for (const left of [2, 1]) {
    await expect(cash).toHaveCount(left);
    await cash.first().click();
  }
  await expect(cash).toHaveCount(0);
  operate('order_step', { moves: 3 });
  await button(tajik.getCode).click();
  await button(tajik.showCode).click();
  operate('delivery_enter_code', { code: await text(/^\d{6}$/).textContent() });
  await expect(page.getByRole('heading', { name: tajik.completed })).toBeVisible();
  await expect(text(tajik.pears)).toBeVisible();
});
