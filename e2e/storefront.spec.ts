import { BAHOR } from '../local_service/marketplace/business/businesses';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { pressUntil } from './buyer';
import { publishListing } from './listing';
import { openWorkbench } from './open_workbench';

test('a seller publishes a listing with its photos, and places a draft that was made without a point', async ({
  page,
  service,
}) => {
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  const seat = { page: 'seller', as: 'owner', language: 'en' } as const;
  await openWorkbench(page, service, { ...seat, point: BAHOR.pointIds[0] ?? '' });
  await publishListing(page, { title: 'Orchard apples', price: '13,50' });
  await button('More photos').click();
  await expect(page.getByRole('img', { name: 'Additional photo 1' })).toBeVisible();
  await expectAccessible(page);

  await button('Back to my listings').click();
  const row = button(/^Edit · Orchard apples/);
  await expect(row).toContainText('13.50 TJS/kg');
  await expect(row.locator('img')).toHaveAttribute('src', /^data:image\/jpeg/);
  await expectAccessible(page);

  await button('Additional actions').click();
  service.world.switches.add({ match: 'GET */offers', refuse: { status: 422 } });
  await page.getByRole('radio', { name: 'Archived' }).click();
  await expect(page.getByText(/^A current requirement needs review/)).toBeInViewport();

  await openWorkbench(page, service, { ...seat, tab: 'unplacedOffers' });
  await button('Green Bazaar').click();
  await pressUntil(button('Open market catalogue'), button('Add product'));
  await pressUntil(button('Add product'), button('Add by name'));
  await button('Add by name').click();
  await page.getByRole('radio', { name: 'Use category template · Fruit / kg' }).click();
  await page.getByLabel('Listing name').fill('Quinces');
  await page.getByLabel(/^Price per unit/).fill('20');
  await pressUntil(button('Save'), button('Choose point'));
  await expect(button('Publish')).toBeHidden();
  await expectAccessible(page);
  await button('Choose point').click();
  await button('Use this point · B-5').click();
  await expect(button(/^Edit · Quinces/)).toContainText('Draft · only for you');
});
