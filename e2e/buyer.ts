import { expect, type Locator, type Page } from '@playwright/test';
import type { LocalService } from '../local_service/server';
import { tgActionTexts } from '../src/localisation/action_texts/tg';
import { tgMarketplaceTexts } from '../src/marketplace/texts/tg';
import { passwordlessAccessCopy } from '../src/sign_in/access/passwordless_access_copy';
import { buyerAuthText } from '../src/sign_in/buyer_auth_text';

const tajikTexts: Record<string, string> = { ...tgMarketplaceTexts, ...tgActionTexts };
export const t = (key: string): string => tajikTexts[`kelvo.${key}`] ?? key;

/** A phone abroad always asks for the map of the shops' country; at home it may have come by itself meanwhile. */
export const startAbroad = (page: Page, place = { lat: 30.332, lon: -81.6557 }): Promise<unknown> =>
  page.addInitScript(`localStorage['simulated_phone.receiver'] ??= '${JSON.stringify({ place })}'`);

/** From the first screen of the marketplace's edition, whose country speaks Tajik: a new phone is let in by support. */
export async function signInAsBuyer(page: Page, service: LocalService, phone: string): Promise<void> {
  const copy = passwordlessAccessCopy.tg;
  await startAbroad(page);
  await page.goto('/');
  await page.getByRole('button', { name: buyerAuthText('tg', 'existing') }).click();
  await page.getByLabel(copy.phone, { exact: true }).fill(phone);
  const asked = page.waitForResponse('**/access/request');
  await page.getByRole('button', { name: copy.start }).click();
  await asked;
  await service.world.operations.run('answer_access', { phone, approve: true });
  await page.getByRole('button', { name: copy.signIn, exact: true }).click();
}

/** After each write the page reads again, and takes no press for that moment. */
export const pressUntil = (control: Locator, result: Locator) =>
  expect(async () => {
    if (!(await result.isVisible())) await control.click({ timeout: 3000 });
    await expect(result).toBeVisible({ timeout: 3000 });
  }).toPass({ timeout: 30_000 });

/** The same for a switch. */
export const turnOn = (control: Locator) => expect(() => control.check({ timeout: 3000 })).toPass({ timeout: 30_000 });
