/*
 * Plays a handover from both sides: the browser acts for the seller, while othersMove and an
 * operation act for the other people in the service's world. The two alternate, as the page shows
 * its next control only after the others have done their part. Both sides meet in the order's
 * life, which is found through the first entry of the counter.
 */
import { expect, type Page } from '@playwright/test';
import { counterSide } from '../local_service/marketplace/handover/seller/played_collector';
import { type OrderLife, orderLives } from '../local_service/marketplace/order_life/life';
import { stepOrder } from '../local_service/marketplace/order_life/moves';
import type { LocalService } from '../local_service/server';
import { expectAccessible } from './accessibility';
import { pressUntil } from './buyer';

/**
 * On the English page, in the business look, of a ready portion whose collector has come: the seller checks the code, takes the cash if the
 * buyer didn't pay directly, and hands every package over. A direct transfer has to be confirmed before.
 */
export async function handOverByCode(page: Page, { world }: LocalService): Promise<void> {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const text = (words: string) => page.getByText(words, { exact: true }).first();
  // The order, the cash flag and the packages come from this one reading. The pickup code is read
  // again when it is filled in, after the others have moved.
  const [counter] = counterSide(world);
  const life = orderLives(world).get(counter?.order ?? '') as OrderLife;
  // Steps the order until stepOrder has nothing more to do or the assignment has left the market.
  // The state is looked at first, so an order that has left isn't stepped again.
  const othersMove = () => {
    while (life.assignment?.state !== 'DEPARTED_MARKET' && stepOrder(world, life));
  };

  const attest = button('I see the current person shown here');
  await pressUntil(button('Release this order'), attest);
  othersMove();
  const code = page.getByLabel('Code from the recipient’s app', { exact: true });
  await pressUntil(attest, code);
  await expectAccessible(page);
  await code.fill(counterSide(world)[0]?.pickup_code ?? '');
  await pressUntil(button('Verify receiving code'), text('Goods payment'));

  // The seller enters the money and shows a payment code, which the operation then enters for the
  // other side. The pattern takes a text of exactly six digits, such as 482913, and passes over a
  // sentence that contains them.
  if (counter?.pays_cash) {
    othersMove();
    await page.getByLabel('Amount received', { exact: true }).fill(counter.amount);
    await page.getByLabel('Currency', { exact: true }).fill(counter.currency);
    await pressUntil(button('Money received'), button('Payment code'));
    await pressUntil(button('Payment code'), button('Hide code'));
    world.operations.run('counter_enter_code', {
      code: await page
        .getByRole('dialog')
        .getByText(/^\d{6}$/)
        .innerText(),
    });
    await expect(text('Receipt completed')).toBeVisible();
  }

  // Each package has a switch named by its label, and all of them are turned on before the
  // handover. Without packages the loop does nothing.
  for (const label of counter?.packages ?? []) {
    const toggle = (checked?: boolean) => page.getByRole('switch', { name: label, exact: true, checked });
    await pressUntil(toggle(), toggle(true));
  }
  await pressUntil(button('Hand over packages'), text('Waiting for the recipient to confirm.'));
  await expectAccessible(page);
  // The page now waits for the recipient, so the others move once more. Callers can then look for
  // DEPARTED_MARKET.
  othersMove();
}
