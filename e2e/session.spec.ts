/*
 * Checks what happens to a passenger's session when its token is still good, has run out, or
 * belongs to a session that the server has ended. The page shows what the passenger sees, and the
 * service's request log shows what it took to get there. Tests that read the log empty it first,
 * so that the sign-in before doesn't count.
 */
import { requiredPerson } from '../local_service/accounts/people';
import { sessions } from '../local_service/accounts/sessions';
import type { LocalService } from '../local_service/server';
import { expect, test } from './app_test';
import { comeHome, home, maya, reopen, signIn } from './passenger';

const resume = 'POST /api/auth/mobile/session/resume';

/**
 * Gives the statuses of one call in the order they were logged. A call that was refused and then
 * repeated gives [401, 200], and one that wasn't made gives an empty list.
 */
const answers = ({ world }: LocalService, call: string) =>
  world.requests.filter(({ method, path }) => `${method} ${path}` === call).map(({ status }) => status);

test('a reload keeps the session, and resumes it only when its token has run out', async ({ page, service }) => {
  await comeHome(page);
  // Setting the length to 0 empties the array that the service itself writes to. A new array in a
  // local variable would not.
  service.world.requests.length = 0;
  await page.reload();
  await expect(home(page)).toBeVisible();
  expect(answers(service, resume)).toEqual([]);

  service.world.operations.run('expire_tokens');
  await page.reload();
  await expect(home(page)).toBeVisible();
  expect(answers(service, resume)).toEqual([200]);
});

test('a token that runs out under a request is renewed without the passenger noticing', async ({ page, service }) => {
  const person = requiredPerson(service.world, maya);
  // The name is cleared before the sign-in so that the app asks for it, and saving the profile
  // sends the PATCH that this test needs.
  person.fullName = '';
  await page.goto('/');
  await signIn(page);
  await page.getByRole('textbox', { name: 'Full name' }).fill('Maya R. Rivers');
  service.world.requests.length = 0;
  // The token runs out just as the PATCH arrives: it gets 401, the session is resumed once, and
  // the repeated PATCH gets 200.
  service.world.switches.add({ match: 'PATCH /api/users/me', expireTokens: true });
  await page.getByRole('button', { name: 'Save profile' }).click();

  await expect(page.getByRole('heading', { name: 'Choose your app language' })).toBeVisible();
  await expect(page.getByRole('alertdialog')).toBeHidden();
  expect(person.fullName).toBe('Maya R. Rivers');
  expect(answers(service, 'PATCH /api/users/me')).toEqual([401, 200]);
  expect(answers(service, resume)).toEqual([200]);
});

test('a session that the server has ended leads to the login, also after a reload', async ({ page, service }) => {
  await comeHome(page);
  // Ends the sessions on the server alone, so the page finds out only when it is opened again.
  sessions(service.world).endAllOf(requiredPerson(service.world, maya).id);
  await reopen(page);
  const login = page.getByRole('button', { name: 'I already have an account' });
  await expect(login).toBeVisible();
  // Going back must not uncover the home screen behind the login.
  await page.keyboard.press('Escape');
  await expect(home(page)).toBeHidden();

  await page.reload();
  await expect(login).toBeVisible();
});
