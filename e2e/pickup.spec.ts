import { requiredPerson } from '../local_service/accounts/people';
import { buyerText } from '../src/sign_in/buyer_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { reopenOrder, signInAsBuyer } from './buyer';

const phone = '+992900000156';
const tajik = {
  acceptTerms: 'Ман ба мол, ҷой ва маблағ розӣ ҳастам',
  code: 'Рамзи якдафъаина',
  issueGoods: 'Мол санҷида ва гирифта шуд · нишон додани рамз',
  meeting: 'Вохӯрӣ ҳангоми гирифтан',
  openMoney: 'Мувофиқаи маблағи дақиқ',
  payment: 'Ҳисоббаробаркунӣ бо Kelvo Boy',
  received: 'Қабул тасдиқ шуд',
  seen: 'Иштирокчиро шахсан бо корти фармоиш муқоиса кардам',
  sent: 'Пул супорида шуд',
  showGoods: 'Нишон додани рамзи қабул',
  terms: 'Мол, ҷой ва арзиш',
  verifyMoney: 'Санҷиши рамзи пардохт',
  verifyPair: 'Санҷиши рамзи вохӯрӣ',
};

marketplaceTest('a buyer collects an order: meeting, terms, money and the goods code', async ({ page, service }) => {
  const operate = (name: string, input = {}) => service.world.operations.run(name, { phone, ...input });
  const sellerShows = (name: string) => (operate('pickup_side') as Array<Record<string, string>>)[0]?.[name] ?? '';
  const button = (name: string) => page.getByRole('button', { name });
  const tick = (name: string) => page.getByRole('switch', { name }).first().click();
  await operate('add_passenger', { fullName: 'Iris Vale', password: null, countryCode: 'TJ' });
  const { order } = operate('market_order', { pickup: true }) as { order: string };
  operate('order_pause');
  for (let moves = 0; moves < 20 && !sellerShows('meeting_code'); moves++) operate('order_step');
  await signInAsBuyer(page, service, phone);
  await button(buyerText('tg', 'browse')).click({ timeout: 20_000 });
  await button('Боргирии харита ва масирҳо').click();
  await expect(page.getByRole('heading', { name: 'Харита ва масирҳо' })).toHaveCount(0, { timeout: 20_000 });
  await reopenOrder(page, requiredPerson(service.world, phone).id, order);

  await expect(button(tajik.terms)).toBeVisible({ timeout: 20_000 });
  await expectAccessible(page);
  await button(tajik.terms).click();
  await tick(tajik.seen);
  await page.getByLabel(`${tajik.code} · ${tajik.meeting}`).fill(sellerShows('meeting_code'));
  await expectAccessible(page);
  await button(tajik.verifyPair).click();
  await expect(button(tajik.verifyPair)).toBeHidden();
  await tick(tajik.acceptTerms);
  await page.getByRole('button', { name: 'Тасдиқ', exact: true }).click();
  await button(tajik.openMoney).click();
  await tick(tajik.sent);
  await expectAccessible(page);
  await button(tajik.sent).click();
  await expect(button(tajik.sent)).toBeHidden();
  operate('order_step');
  await page.getByLabel(`${tajik.code} · ${tajik.payment}`).fill(sellerShows('settlement_code'));
  await button(tajik.verifyMoney).click();

  await tick(tajik.issueGoods);
  await button(tajik.issueGoods).last().click();
  const digits = page.getByText(/^\d{6}$/);
  await expect(digits).toBeVisible();
  const code = await digits.textContent();
  await expectAccessible(page);
  await button(tajik.showGoods).last().click();
  await page.getByRole('dialog').getByRole('button').last().click();
  await expect(page.getByText('•', { exact: true })).toHaveCount(0);
  await expectAccessible(page);
  operate('pickup_enter_code', { code });
  await expect(page.getByRole('heading', { name: tajik.received })).toBeVisible();
  await expectAccessible(page);
});
