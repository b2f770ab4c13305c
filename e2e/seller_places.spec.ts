/*
 * Leads one newcomer through four workbench tabs: business, place, location and profile. The
 * seller's part is done on the page, and the two reviews are played by operations of the service.
 * The order counts, since each stage builds on the last: the place review returns the point that
 * the location tab is opened with, and the proposal renames the business made at the start.
 */
import { businessDateInput } from '../src/marketplace/ui_kit/format/business_dates';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { pressUntil } from './buyer';
import { openWorkbench } from './open_workbench';

test('a newcomer gets from a new business to a stall, a location and a new name', async ({ page, service }) => {
  const { operations, clock } = service.world;
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const field = (name: string) => page.getByRole('textbox', { name });
  // Hidden elements are dropped before the first one is taken, otherwise a hidden copy of the
  // words could be picked and the check would fail.
  const text = (shown: string | RegExp) => page.getByText(shown).filter({ visible: true }).first();
  const open = (tab: string, point = '') =>
    openWorkbench(page, service, { page: 'seller', as: 'newcomer', tab, point });
  // The radio exists on the page only once the list is open, so the combobox is pressed until it
  // shows. Both the business form and the place request use this.
  async function chooseBazaar() {
    const bazaar = page.getByRole('radio', { name: 'Green Bazaar', exact: true });
    await pressUntil(page.getByRole('combobox', { name: /^Market/ }), bazaar);
    await bazaar.click();
  }

  await open('businessForm');
  await chooseBazaar();
  await field('Business name').fill('Sitora');
  await page.getByTestId('business-primary-action').click();
  await expect(field('Business name')).toBeHidden();

  await open('marketPlace');
  await pressUntil(button('New place request'), page.getByRole('combobox', { name: /^Market/ }));
  await chooseBazaar();
  // "Discard changes" is the sign that the form has taken the choice. Only then is the draft
  // saved.
  await pressUntil(page.getByRole('radio', { name: /^B-1/ }), button('Discard changes'));
  await expectAccessible(page);
  await pressUntil(button('Save draft'), button('Send'));
  await pressUntil(button('Send'), text('Submitted for review'));
  // The review's answer names the point that the business is now linked to, and the location stage
  // needs that id.
  const { data } = operations.run('place_review') as { data: { existing_point_id: string } };
  await expect(text(/Your business is linked to the reviewed place/)).toBeVisible();

  await open('marketLocation', data.existing_point_id);
  await pressUntil(button('Set up current location'), field('Valid from'));
  // Counts days from the service's clock, at 86,400,000 ms each, and keeps the first ten
  // characters of the ISO time, which are its date. day(-1) puts the start in the past, so that
  // the approved location is current at once, and day(30) puts the end ahead.
  const day = (ahead: number) => businessDateInput(clock.iso(ahead * 86_400_000).slice(0, 10));
  await field('Valid from').fill(`${day(-1)} 08:00`);
  await field('Valid until').fill(`${day(30)} 18:00`);
  await expectAccessible(page);
  await pressUntil(button('Save draft'), button('Send'));
  await pressUntil(button('Send'), text('Under review'));
  operations.run('location_review');
  await expect(text(/^Current$/)).toBeVisible();
  await expect(text(/18:00 · .*\(UTC\+05:00\)/)).toBeVisible();

  await open('profileDrafts');
  await pressUntil(button('New proposal'), field('Business name'));
  await field('Business name').fill('Sitora Fruit');
  // Twelve lines make the form tall. That gives the toBeInViewport check below its meaning: the
  // message has to be where the seller is looking, not just somewhere on the page.
  await field('Business description').fill('Fruit of the valley.\n'.repeat(12));
  await pressUntil(button('Save draft'), button('Apply'));
  await expectAccessible(page);
  // The withdrawal is refused with 409, so the proposal stays in place and can still be applied
  // afterwards.
  service.world.switches.add({ match: 'POST */withdraw', refuse: { status: 409 } });
  await button('Withdraw proposal').click();
  await expect(text(/^A current requirement needs review/)).toBeInViewport();
  await pressUntil(button('Apply'), text('Applied by owner'));
  await expect(text(/^Sitora Fruit$/)).toBeVisible();
});
