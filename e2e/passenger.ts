import type { Page } from '@playwright/test';
import { expect } from './app_test';
import { pressUntil } from './buyer';

export type PhoneWindow = {
  phone: {
    network: { on(): void; off(): void };
    position: {
      set(quality: { accuracy: number }): void;
      setServices(services: boolean): void;
      moveTo(place: { lat: number; lon: number }): void;
    };
    push: { launch(push: object): void };
    speech: { spoken: { text: string }[] };
    keyboard: { show(height?: number): void };
    background(): void;
    foreground(): void;
  };
};

/** The accounts of the local service: Maya is verified, Noah isn't. */
export const maya = '+12695550100';
export const noah = '+12695550101';

export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

export const home = (page: Page) => page.getByTestId('request-ride');

export const reopen = (page: Page) =>
  page.evaluate(() => {
    const { phone } = window as unknown as PhoneWindow;
    phone.background();
    phone.foreground();
  });

/** From the first screen, in English. */
export async function signIn(page: Page, phone = maya): Promise<void> {
  await page.getByRole('button', { name: 'I already have an account' }).click();
  await page.getByLabel('Phone number', { exact: true }).fill(phone);
  await page.getByLabel('Password', { exact: true }).fill('rivers');
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
}

/** On a new phone: signs in and passes the gates, until the map stands. */
export async function comeHome(page: Page, phone = maya): Promise<void> {
  await page.goto('/');
  await signIn(page, phone);
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
  await expect(page.getByText('Loading information...')).toBeHidden({ timeout: 30_000 });
}

export async function find(page: Page, field: string, place: string): Promise<void> {
  await page.getByRole('textbox', { name: field }).fill(place);
  await page.getByRole('button', { name: new RegExp(`^${place}`) }).click();
}

export async function planTripToSchool(page: Page, payment = 'Cash'): Promise<void> {
  await button(page, 'Confirm pickup location').click();
  await find(page, 'Where to go?', 'Three Rivers High School');
  await expect(page.getByTestId('passenger-map-economy-fare')).toHaveText(/^Economy · [\d.]+\sUSD$/);
  await button(page, 'Confirm Drop-off').click();
  await expect(button(page, 'Request')).toBeDisabled();
  const method = page.getByRole('radio', { name: payment });
  // The sheet has only begun to slide up, and may take the button away from under the press.
  await pressUntil(page.getByRole('button', { name: 'Choose payment method' }), method);
  await method.click();
}
