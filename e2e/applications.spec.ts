import type { Page } from '@playwright/test';
import { WORKBENCH_PEOPLE } from '../local_service/marketplace/ground/people';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { pressUntil } from './buyer';
import { openWorkbench } from './open_workbench';
import { button } from './passenger';

async function photograph(tab: Page, opener: string, { asksFirst = true } = {}) {
  await pressUntil(button(tab, opener).last(), tab.getByRole('dialog').first());
  if (asksFirst) await tab.getByText('Allow access', { exact: true }).click();
  await tab.getByRole('dialog').getByRole('button', { name: 'Capture and submit' }).click();
  await button(tab, 'Confirm this photo').click();
}

test('a market shopper and a seller apply, and hear of their review', async ({ page, service }) => {
  const { operations } = service.world;

  await openWorkbench(page, service, { page: 'shopper_application', as: 'shopper' });
  await page.getByLabel('Date of birth').fill('05.03.2000');
  await page.getByRole('combobox').click();
  await page
    .getByText(/ · Dushanbe/)
    .first()
    .click();
  await photograph(page, 'Your photo');
  await photograph(page, 'Identity document', { asksFirst: false });
  await expectAccessible(page);
  const size = page.viewportSize() ?? { width: 360, height: 740 };
  await page.setViewportSize({ ...size, height: 480 });
  await button(page, 'Identity document · Photo added').scrollIntoViewIfNeeded();
  service.world.switches.add({ match: 'PUT */onboarding/profile', refuse: { status: 422 } });
  await button(page, 'Submit application').click();
  await expect(page.getByText('Could not update details.')).toBeInViewport();
  await page.setViewportSize(size);
  await button(page, 'Submit application').click();
  await expect(page.getByText('Application under review')).toBeVisible();
  await operations.run('market_application_review', { phone: WORKBENCH_PEOPLE.shopper.phone, approve: true });
  await expect(page.getByText('Kelvo Boy role · Approved role')).toBeVisible();

  const { phone } = WORKBENCH_PEOPLE.newcomer;
  await operations.run('market_profile', { phone });
  await openWorkbench(page, service, { page: 'seller_profile', as: 'newcomer' });
  await button(page, 'Connect a role').click();
  await page.getByRole('radio', { name: 'Seller / Partner representative' }).click();
  await page.getByRole('combobox', { name: 'Country and city' }).click();
  await page.getByRole('radio', { name: 'Dushanbe' }).click();
  await page.getByRole('switch', { name: 'Right to work' }).click();
  await pressUntil(button(page, 'Save application'), page.getByText('Work application · Draft'));
  await button(page, 'Supporting details').click();
  await expectAccessible(page);
  await photograph(page, 'Identity document');
  await pressUntil(button(page, 'Submit for review'), page.getByText('Work application · Awaiting review'));
  await operations.run('market_application_review', { phone, approve: false, reason: 'The photo is blurred' });
  await expect(page.getByText('The photo is blurred')).toBeVisible();

  const courier = { phone: WORKBENCH_PEOPLE.courier.phone };
  await operations.run('market_profile', courier);
  await openWorkbench(page, service, { page: 'courier_application', as: 'courier' });
  await button(page, 'Vehicle').click();
  await operations.run('market_phone_expire', courier);
  await expect(page.getByText('New tasks are unavailable')).toBeVisible();
  await expectAccessible(page);
});
