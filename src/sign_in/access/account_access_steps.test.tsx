/*
 * Draws the form on its own, with the login call replaced, and follows a work edition's sign-in
 * from the typed fields to the arguments sent and the callback that reports success.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import * as edition from '../../core_api/edition_profile';
import { setEditionTexts } from '../../localisation/translate';
import { resetPhone } from '../../test_kit/phone';
import { drawInApp } from '../../test_kit/render';
import { accountAccess } from './account_access';
import { mobileAccountAccessCopy } from './account_access_copy';
import { AccountAccess } from './account_access_state';
import { AccountAccessForm } from './account_access_steps';

beforeEach(resetPhone);
afterEach(() => jest.restoreAllMocks());

test('in an edition for work, a person says whose account they sign in to', async () => {
  // With a profile present, `signIn` passes the role along; without one it would send undefined.
  jest
    .spyOn(edition, 'kelvoProfile')
    .mockReturnValue({ applicationContext: 'BUSINESS' } as edition.KelvoEditionProfile);
  setEditionTexts(async () => ({ 'kelvo.business.identity.driver': 'Work account' }));
  const login = jest.spyOn(accountAccess, 'login').mockResolvedValue();
  const onSignedIn = jest.fn();
  await drawInApp(
    <AccountAccessForm
      access={new AccountAccess(false)}
      copy={mobileAccountAccessCopy.en}
      profile={null}
      onSignedIn={onSignedIn}
      onLeave={jest.fn()}
    />,
  );
  // The order matters: choosing a role clears a typed password but keeps the phone number, so the
  // password has to come last.
  fireEvent.changeText(screen.getByLabelText('Phone number'), '+1 269 555 0100');
  fireEvent.press(screen.getByText('Work account'));
  fireEvent.changeText(screen.getByLabelText('Password'), 'rivers');
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Sign in' })));
  // The spaces typed in the number are gone by the time it is sent.
  expect(login).toHaveBeenCalledWith('+12695550100', 'rivers', 'driver');
  expect(onSignedIn).toHaveBeenCalled();
});
