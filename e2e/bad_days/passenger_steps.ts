import type { Locator, Page } from '@playwright/test';
import { requiredPerson } from '../../local_service/accounts/people';
import { rides } from '../../local_service/rides/rides';
import { button, maya } from '../passenger';
import type { Walk } from './walks';

const FIRST_GOAL = 'Three Rivers High School';

export const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).first();
export const person = ({ service }: Walk) => requiredPerson(service.world, maya);
export const ridesOf = (day: Walk) => rides(day.service.world).of(person(day));
export const operate = ({ service }: Walk, name: string, values = {}) =>
  service.world.operations.run(name, { phone: maya, ...values });

/** Presses the first of the controls that the screen offers; false when it offers none. */
export async function pressFirst({ weather }: Walk, ...controls: Locator[]): Promise<boolean> {
  for (const control of controls.map((all) => all.filter({ visible: true }).first())) {
    if (!(await control.isVisible()) || !(await control.isEnabled({ timeout: 1000 }))) continue;
    weather.note(`PRESS ${String(control).replace(/\.visible.*/, '')}`);
    // A click that waits goes to the button even when that has become another one meanwhile. A finger doesn't wait.
    await control.click({ trial: true });
    await control.click({ force: true });
    return true;
  }
  return false;
}

const again = { name: /^(Retry|Try again|Tap to retry)/ };
/** What lies under an open window takes no press. */
export async function answerNotices(day: Walk): Promise<boolean> {
  const { page } = day;
  const opened = page.getByRole('dialog').filter({ visible: true });
  const within = (await opened.count()) > 0 ? opened : page;
  return pressFirst(day, button(page, 'OK'), within.getByRole('button', again));
}

export async function searchPlace(day: Walk, place: string): Promise<boolean> {
  const field = day.page.getByRole('textbox', { name: 'Where to go?' });
  if (!(await field.isVisible())) return false;
  await field.fill('');
  await field.fill(place);
  await day.page.getByRole('button', { name: new RegExp(`^${place}`) }).click({ timeout: 5000 });
  return true;
}

/**
 * Plans a trip and sends it with `send`. A kill takes the plan away, or leaves any part of it, so each look goes by the
 * screen.
 */
export async function planTrip(
  day: Walk,
  payment: string,
  isSent: () => Promise<boolean>,
  send: () => Promise<boolean>,
): Promise<void> {
  const { page, weather } = day;
  let hasChosenGoal = false;
  await weather.step('order', isSent, async () => {
    // The choice of a payment covers whatever else could be answered.
    if (await pressFirst(day, page.getByRole('radio', { name: payment }))) return;
    // Beside a request that never arrived, "Try again" only asks after it. "Request" sends it again.
    if (await answerNotices(day)) await page.waitForTimeout(500);
    if (await send()) return;
    if (await pressFirst(day, page.getByRole('button', { name: 'Choose payment method' }))) return;
    if (await pressFirst(day, button(page, 'Confirm pickup location'))) hasChosenGoal = false;
    else if (hasChosenGoal) hasChosenGoal = !(await pressFirst(day, button(page, 'Confirm Drop-off')));
    else hasChosenGoal = (await searchPlace(day, FIRST_GOAL)) || (await button(page, 'Confirm Drop-off').isVisible());
  });
}
