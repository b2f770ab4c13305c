import type { Locator, Page } from '@playwright/test';
import { BAHOR } from '../local_service/marketplace/business/businesses';
import { WORKBENCH_PEOPLE } from '../local_service/marketplace/ground/people';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { pressUntil } from './buyer';
import { openWorkbench } from './open_workbench';
import { button } from './passenger';

const toggle = (tab: Page, name: string | RegExp) => tab.getByRole('switch', { name });
const turnOn = (control: Locator) => pressUntil(control, control.and(control.page().locator(':checked')));

/** Leaves the code on screen: it has to go by itself once it is used. */
async function showCode(tab: Page): Promise<string> {
  const digits = tab.getByRole('group', { name: /^Six-digit code/ });
  await pressUntil(button(tab, 'Show my private code').first(), digits);
  return digits.innerText();
}

async function enterCode(tab: Page, code: string, verify: string, result: Locator): Promise<void> {
  await expect(button(tab, 'Scan receipt QR')).toBeEnabled();
  await tab.getByRole('textbox', { name: 'Six-digit code' }).fill(code);
  await pressUntil(button(tab, verify), result);
}

const another = (code: string) => String((Number(code) + 1) % 1_000_000).padStart(6, '0');

test("a courier and a market shopper meet, pay and hand over by each other's codes", async ({
  page: courier,
  browser,
  service,
}) => {
  const shopper = await (await browser.newContext()).newPage();
  const standing = () => service.world.operations.run('handoff_side');
  const refusal = (tab: Page) => tab.getByText('This code does not match the purpose or current operation.');
  await openWorkbench(courier, service, { page: 'courier_handoff', as: 'courier' });
  await openWorkbench(shopper, service, { page: 'shopper_handoff', as: 'shopper' });
  await expect(courier.getByRole('img', { name: 'Farrukh Sharipov' })).toBeVisible();
  await expectAccessible(courier);

  service.world.switches.add({ match: 'POST */pair', refuse: { status: 409 } });
  await button(shopper, 'Request meeting code').click();
  await expect(shopper.getByText(/^Current verified working profile/)).toBeInViewport();
  await shopper.evaluate('phone.background(), phone.foreground()');
  await button(shopper, 'Request meeting code').click();
  for (const [seen, tab] of [courier, shopper].entries()) {
    await expect(async () => {
      await button(tab, 'I see this assigned person')
        .click({ timeout: 3000 })
        .catch(() => undefined);
      expect(standing()).toMatchObject({ seen: seen + 1 });
    }).toPass();
  }
  const meetingCode = await showCode(shopper);
  await expectAccessible(shopper);
  await enterCode(courier, another(meetingCode), 'Verify meeting code', refusal(courier));
  expect(standing()).toMatchObject({ paired: false });
  await enterCode(courier, meetingCode, 'Verify meeting code', courier.getByText('Assigned pair verified'));
  await expect(button(shopper, 'Hide code')).toBeHidden();

  await turnOn(toggle(courier, /Tomatoes/));
  await turnOn(toggle(courier, 'I checked the exact packages shown'));
  await expect(button(courier, 'Scan receipt QR')).toBeEnabled();
  await expect(button(courier, 'I received these selected packages')).toBeDisabled();
  await expect(courier.getByText('86.50 TJS')).toBeVisible();
  const moneyCode = await showCode(shopper);
  await expect(courier.getByText(/Do not pay again/)).toBeVisible();
  await enterCode(courier, moneyCode, 'Verify money receipt', courier.getByText('Receipt completed'));
  await expect(shopper.getByText('Receipt completed')).toBeVisible();

  // The payment has changed the terms, so the courier's earlier ticks are gone.
  await expect(toggle(courier, /Tomatoes/)).not.toBeChecked();
  for (const name of [/Tomatoes/, /apricots/, 'I checked the exact packages shown'])
    await turnOn(toggle(courier, name));
  for (const name of [/apricots/, /Tomatoes/]) await turnOn(toggle(shopper, name));
  await pressUntil(
    button(courier, 'I received these selected packages'),
    button(shopper, 'Scan receipt QR').and(shopper.locator(':enabled')),
  );
  await expectAccessible(courier);
  const goodsCode = await showCode(courier);
  await enterCode(shopper, another(goodsCode), 'Verify package receipt', refusal(shopper));
  await enterCode(shopper, goodsCode, 'Verify package receipt', shopper.getByText('0', { exact: true }));
  await expect(button(courier, 'Hide code')).toBeHidden();
  expect(standing()).toMatchObject({ paired: true, paid: true, received: 2 });
  await shopper.context().close();
});

async function photograph(tab: Page, place: string): Promise<void> {
  await tab.getByRole('textbox', { name: 'Actual location and condition' }).first().fill(place);
  await pressUntil(button(tab, 'Take a current photo').first(), tab.getByRole('dialog'));
  await button(tab, 'Capture and submit').click();
  await button(tab, 'Confirm this photo').click();
  await expect(tab.getByRole('dialog')).toBeHidden();
}

test('after a failed delivery one package goes to a successor and one back to its stall', async ({
  page: courier,
  browser,
  service,
}) => {
  const shopper = await (await browser.newContext()).newPage();
  const tell = (tab: Page, reason: string) => tab.getByRole('textbox', { name: 'What happened?' }).fill(reason);
  const review = () => service.world.operations.run('custody_review');
  await openWorkbench(courier, service, { page: 'courier_recovery', as: 'courier' });
  await openWorkbench(shopper, service, { page: 'shopper_recovery', as: 'shopper' });
  for (const tab of [courier, shopper]) await tab.evaluate('phone.permissions.allow("camera")');

  await tell(courier, 'My scooter broke down');
  await pressUntil(button(courier, 'Report a problem'), courier.getByText(/Tomatoes/));
  review();
  await tell(shopper, 'I take the tomatoes over');
  await pressUntil(button(shopper, 'View report'), shopper.getByText(/Tomatoes/));
  await expect(courier.getByText('Transfer to the approved successor')).toBeVisible();
  await photograph(shopper, 'At the north gate');
  await photograph(courier, 'In my bag at the north gate');
  await pressUntil(button(courier, 'Hand over goods'), button(shopper, 'Confirm receipt'));
  await shopper.getByRole('textbox', { name: 'Inspection observations' }).fill('All fresh');
  for (const name of [/count/, /Labels/, /safe/, /equipment/]) await turnOn(toggle(shopper, name));
  await expectAccessible(shopper);
  await pressUntil(button(shopper, 'Confirm receipt'), courier.getByText('Package ✓'));

  await photograph(courier, 'Back at the stall');
  await courier.getByRole('textbox', { name: /acknowledgement reference/ }).fill('Чек № 17');
  await courier.getByRole('radio', { name: /acknowledged receipt/ }).click();
  await expectAccessible(courier);
  await pressUntil(
    button(courier, 'Submit for review'),
    courier.getByText(/Independent review is pending/).or(button(courier, 'Finish handover')),
  );
  review();
  await pressUntil(button(courier, 'Finish handover'), courier.getByText('The issue with the goods is closed.'));
  await expect(shopper.getByText('The issue with the goods is closed.')).toBeVisible();
  await shopper.context().close();
});

test('a seller prefers a market shopper, and a market shopper serves a buyer who collects in person', async ({
  page,
  service,
}) => {
  await openWorkbench(page, service, {
    page: 'seller',
    as: 'owner',
    tab: 'preferredZemra',
    point: BAHOR.pointIds[0] ?? '',
  });
  await pressUntil(button(page, 'Farrukh · Choose'), button(page, 'Farrukh · Remove preference'));
  await expectAccessible(page);

  const operate = (name: string, input = {}) =>
    service.world.operations.run(name, { phone: WORKBENCH_PEOPLE.newcomer.phone, ...input });
  const side = () => (operate('pickup_side') as Array<{ amount: string; goods_code: string }>)[0];
  const digits = page.getByRole('group', { name: /^One-time code/ });
  await openWorkbench(page, service, { page: 'shopper_pickup', as: 'shopper' });
  await turnOn(toggle(page, /I checked the participant/));
  operate('order_pause');
  await expectAccessible(page);
  await pressUntil(button(page, 'Show meeting code').first(), digits);
  await expect(digits).toBeInViewport();
  operate('order_step', { moves: 2 });
  await page.getByRole('textbox', { name: 'Exact amount received' }).fill(side()?.amount ?? '');
  await turnOn(toggle(page, 'Exact amount received'));
  await pressUntil(button(page, 'Show settlement code').first(), digits);
  operate('order_step', { moves: 2 });
  await turnOn(toggle(page, 'Confirm handoff with Buyer code'));
  await page.getByRole('textbox', { name: /^One-time code/ }).fill(side()?.goods_code ?? '');
  await pressUntil(button(page, 'Confirm handoff with Buyer code'), page.getByText('Receipt confirmed'));
});
