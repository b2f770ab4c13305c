import { workOffers } from '../local_service/marketplace/business/work_offers/work_offers';
import { WORKBENCH_PEOPLE } from '../local_service/marketplace/ground/people';
import { workbenchPersonId } from '../local_service/marketplace/ground/workbench_people';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { pressUntil } from './buyer';
import { openWorkbench } from './open_workbench';
import { button } from './passenger';

test('an owner invites a newcomer, who accepts, and takes the offer of a new order', async ({
  page,
  context,
  service,
}) => {
  const { world } = service;
  const newcomer = await context.newPage();
  await openWorkbench(page, service, { page: 'seller', as: 'owner', tab: 'staff', language: 'en' });
  await openWorkbench(newcomer, service, { page: 'seller', as: 'newcomer', language: 'en' });

  const reference = page.getByLabel('Employee profile reference');
  await expect(page.getByLabel('Reason')).toBeVisible();
  const opened = page.getByRole('heading', { name: WORKBENCH_PEOPLE.preparer.fullName });
  await pressUntil(button(page, 'Open').last(), opened);
  await expect(opened).toBeInViewport({ ratio: 1 });
  await pressUntil(button(page, 'Invite employee'), reference);
  await reference.fill(workbenchPersonId('newcomer'));
  await expect(reference).toHaveValue(/^orva-profile:/);
  await page.getByLabel('Reason').fill('Mornings');
  await expectAccessible(page);
  await pressUntil(page.getByTestId('business-primary-action'), page.getByText('Invitation sent.'));

  const accept = button(newcomer, 'Accept invitation');
  await expect(accept).toBeVisible();
  await expectAccessible(newcomer);
  await expect(async () => {
    if (await accept.isVisible()) await accept.click({ timeout: 2000 });
    await expect(page.getByText('Invitation sent.')).toBeHidden({ timeout: 2000 });
  }).toPass();
  await expect(newcomer.getByRole('heading', { name: 'Orders' })).toBeVisible();

  // The first tab reads the orders, which sends the played seller away.
  const ordersRead = page.waitForResponse(/fulfillment-portions/);
  await openWorkbench(page, service, { page: 'seller', as: 'owner', language: 'en' });
  await ordersRead;
  world.operations.run('market_order', { phone: WORKBENCH_PEOPLE.newcomer.phone, stall: 'A-1' });
  const prompt = page.getByRole('dialog', { name: 'My work offers' });
  await expect(prompt.getByText(/^[45]:\d\d$/)).toBeVisible({ timeout: 15_000 });
  const [offer] = workOffers(world);
  await expect.poll(() => offer?.receipts.has('SHOWN')).toBe(true);
  await expectAccessible(page);
  await prompt.getByRole('button', { name: /^accept$/i }).click();
  await expect(prompt).toBeHidden();
  expect([offer?.state, offer?.portion.status]).toEqual(['ACCEPTED', 'ACCEPTED']);
  await expect(page.getByRole('heading', { name: 'Prepare order' })).toBeVisible();
});
