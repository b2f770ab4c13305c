import type { Page } from '@playwright/test';
import { requiredPerson } from '../local_service/accounts/people';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { button, comeHome, home, maya, noah, planTripToSchool, signIn } from './passenger';

test.use({ actionTimeout: 20_000 });

// The screens beneath the top one stay in the page.
const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true }).last();
const row = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(`^${title} .`) }).last();
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });

async function goBack(page: Page, to: string | RegExp): Promise<void> {
  await page.evaluate(() => (window as unknown as { phone: { back(): void } }).phone.back());
  await expect(page).toHaveTitle(to);
}

/** Opens an entry of the menu, and comes back once its screen has shown this text. */
async function visit(page: Page, entry: string, text: string | RegExp): Promise<void> {
  await row(page, entry).click();
  await expect(page).not.toHaveTitle('Menu');
  await expect(shown(page, text)).toBeVisible();
  await expectAccessible(page);
  await goBack(page, 'Menu');
}

test('every entry of the menu opens, and after a sign-out the next person sees nothing of the first', async ({
  page,
  service: { world },
}) => {
  test.slow();
  await comeHome(page);
  await planTripToSchool(page);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await goBack(page, /Home|Request Ride/);
  await button(page, 'Menu').click();

  await expect(shown(page, '★ 4.8')).toBeVisible();
  await expect(button(page, 'Bonus Wallet')).toContainText('500.00');
  await expectAccessible(page);

  await row(page, 'Verification').click();
  await button(page, 'Choose').click();
  await expect(shown(page, 'Avatar sent for moderation')).toBeVisible();
  await goBack(page, 'Menu');
  await button(page, 'Open passenger photo').click();
  await expect(page.getByRole('dialog').locator('img')).toHaveAttribute('src', /^data:image\/jpeg/);
  await shown(page, 'Tap anywhere to close').click();

  await row(page, 'Support').click();
  await field(page, 'Subject').fill('Lost bag');
  await field(page, 'Message').fill('It is on the back seat.');
  await expectAccessible(page);
  await button(page, 'Send support report').click();
  await button(page, 'OK').click();
  await expect(shown(page, 'Last report saved')).toBeVisible();
  world.operations.run('support_answers', { phone: maya });
  await goBack(page, 'Menu');
  const inboxTitle = row(page, 'Inbox').getByText('Inbox');
  await expect(inboxTitle).toHaveCSS('color', 'rgb(168, 255, 62)');

  await visit(page, 'Profile details', '4.80 (5)');
  await visit(page, 'Trusted Driver', 'ORVA-TAXI');
  await visit(page, 'Reservations', 'No reservations');
  await visit(page, 'Ride history', /^Total rides6$/);
  await visit(page, 'Bonus Wallet', 'Welcome gift');
  await visit(page, 'Payment methods', /^Available$/);
  await visit(page, 'Saved places', 'Three Rivers High School');
  await visit(page, 'Inbox', 'Lost bag');
  await visit(page, 'Platform rules and privacy', 'Honest trip use');

  await row(page, 'Settings').click();
  await expectAccessible(page);
  await row(page, 'Password and recovery').click();
  await expect(button(page, 'Change password')).toBeVisible();
  await goBack(page, 'Settings');
  await row(page, 'Offline maps').click();
  await expect(page).toHaveTitle('Offline Maps');
  await goBack(page, 'Settings');
  await row(page, 'Sign out').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click();

  // With no inbox to read, only the sign-out itself can have taken the unread count away.
  world.switches.add({ match: 'GET /api/communication/my/inbox', times: 100, refuse: { status: 503 } });
  await signIn(page, noah);
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
  await expect(button(page, 'Confirm pickup location')).toBeVisible();
  await button(page, 'Menu').click();
  await expect(heading(page, 'Noah Newman')).toBeVisible();
  await expect(inboxTitle).not.toHaveCSS('color', 'rgb(168, 255, 62)');
  await expect(page.locator('img[src^="data:image/jpeg"]')).toHaveCount(0);
  await expect(page.getByText(/Maya|High School|500\.00/)).toHaveCount(0);
  await visit(page, 'Saved places', 'No saved places yet');
  await visit(page, 'Ride history', /^Total rides2$/);
});

test('a passenger is asked for changes, gets verified, finds the gift and claims a campaign', async ({
  page,
  service: { world },
}) => {
  await comeHome(page, noah);
  await button(page, 'Menu').click();
  await row(page, 'Bonus Wallet').click();
  await button(page, 'Start verification').click();
  await field(page, 'First name').fill('Noah');
  await field(page, 'Last name').fill('Newman');
  await field(page, 'Home address').fill('Elm Street');
  await expect(button(page, 'Send for review')).toBeDisabled();
  await field(page, 'Phone').fill(noah);
  await expectAccessible(page);
  await button(page, 'Send for review').click();
  await expect(shown(page, 'Sent for review')).toBeInViewport();
  await expect(field(page, 'First name')).not.toBeEditable();

  world.operations.run('review_verification', { phone: noah, decision: 'NEEDS_CHANGES', reason: 'Which house?' });
  await goBack(page, 'Wallet');
  await goBack(page, 'Menu');
  await row(page, 'Verification needs update').click();
  await expect(shown(page, 'Administrator comment: Which house?')).toBeVisible();
  await field(page, 'Home address').fill('5 Elm Street');
  await button(page, 'Send for review').click();
  await expect(shown(page, 'Sent for review')).toBeVisible();
  expect(requiredPerson(world, noah).details?.address).toBe('5 Elm Street');

  world.operations.run('review_verification', { phone: noah, decision: 'APPROVED' });
  await page.reload();
  await expect(page.getByRole('dialog')).toContainText('500 Bonus', { timeout: 30_000 });
  await button(page, 'Great').click();
  await goBack(page, 'Menu');
  await expect(shown(page, 'Verified passenger')).toBeVisible();
  await button(page, 'Bonus Wallet').click();
  await row(page, 'Rewards and offers').click();
  await expectAccessible(page);
  await button(page, 'Claim').click();
  await expect(shown(page, 'Status: Claimed')).toBeVisible();
  await expect(shown(page, '515.00 Bonus')).toBeVisible();

  world.switches.add({ match: 'GET /api/passenger/bonus/wallet', refuse: { status: 503 } });
  await button(page, 'Refresh').last().click();
  await expect(shown(page, 'Bonus Wallet unavailable')).toBeInViewport();
});
