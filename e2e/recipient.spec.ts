/*
 * Plays both the buyer and the paying recipient of one order in a single page. Presses that ask
 * for a consent open an invitation, which is then answered as the recipient. In between,
 * `order_step` moves the order forward in the service until the next button can appear. Every
 * stage builds on the one before, so their order is fixed.
 */
import type { Locator } from '@playwright/test';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { pressUntil, t, turnOn } from './buyer';
import { openNewOrder } from './order';

marketplaceTest('a recipient who pays answers at each step, up to the code at the door', async ({ page, service }) => {
  marketplaceTest.slow();
  const { operate } = await openNewOrder(page, service, { lines: 1, family: 'B', recipient: 'pays' });
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first();
  const invitation = page.getByRole('button', { name: t('recipient.openInbox'), disabled: false }).first();
  // The same label names a switch in the first invitation and a checkbox in the later ones.
  const consent = t('recipient.explicitFinancialConsent');
  /** The window of an invitation goes with its answer. */
  const answer = (control: Locator) =>
    expect(async () => {
      // A click may take effect and still run out of time. The next round then finds the control
      // hidden and doesn't press it again.
      if (await control.isVisible()) await control.click({ timeout: 3000 });
      await expect(control).toBeHidden({ timeout: 3000 });
    }).toPass({ timeout: 30_000 });
  async function agree(question: string) {
    const tick = page.getByRole('checkbox', { name: consent });
    await pressUntil(button(t(question)), invitation);
    await pressUntil(invitation, tick);
    await turnOn(tick);
    await answer(button(t('recipient.consent')));
  }

  await pressUntil(button(t('open')), button(t('recipient.invite')));
  await pressUntil(button(t('recipient.invite')), invitation);
  await pressUntil(invitation, button(t('recipient.affirm')));
  await turnOn(page.getByRole('switch', { name: consent }));
  await answer(button(t('recipient.affirm')));
  await pressUntil(button(t('requestQuote')), button(t('recipient.quoteConsent')));
  await agree('recipient.quoteConsent');
  await pressUntil(button(t('acceptQuote')), button(t('chooseRoute')));
  await pressUntil(button(t('chooseRoute')), button(t('recipient.planConsent')));
  operate('order_step', { moves: 3 });
  await agree('recipient.planConsent');
  await pressUntil(button(t('requestCourier')), page.getByText('Курйер меҷӯем.'));

  operate('order_step', { moves: 5 });
  // The sum is part of the exact name, so the button for 6.15 can't be taken for the one for
  // 11.68.
  const payment = (sum: string) => button(`${t('recipient.paymentClaim')} · ${sum} TJS`);
  const handed = button(t('cash.reportHanded'));
  for (const sum of ['6.15', '11.68']) {
    await pressUntil(payment(sum), invitation);
    await pressUntil(invitation, handed);
    await answer(handed);
  }
  operate('order_step', { moves: 2 });
  await pressUntil(button(t('recipient.handoffIssue')), invitation);
  const code = page.getByText(/^\d{6}$/);
  await pressUntil(invitation, code);
  await expectAccessible(page);
  // The code must vanish once the purchase is complete.
  operate('order_step');
  await expect(page.getByRole('heading', { name: 'Харид анҷом ёфт' })).toBeInViewport();
  await expect(code).toBeHidden();
});
