/*
 * Changes the password of a signed-in passenger against a running local service and stops at the
 * page that shows the new recovery code. From there it tries to go back twice: once before the
 * code is confirmed as saved, when the screen must refuse, and once after, when it must give way
 * to the screen beneath.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { LocalService } from '../../../local_service/server';
import { getPassengerMobileDeviceBinding } from '../../core_api/session/device_binding';
import { loginExistingMobileAccount, logout } from '../../core_api/session/mobile_session';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { resetPhone } from '../../test_kit/phone';
import { drawRoute, settleNavigator } from '../../test_kit/render';
import { allowDrawingOutsideAct, startTestService } from '../../test_kit/service';
import { AccountAccessScreen } from './account_access_screen';

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
// The session ends while the service can still answer, then the service closes.
afterAll(async () => {
  await logout();
  await service.close();
});
beforeEach(resetPhone);
beforeEach(allowDrawingOutsideAct);

const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));
const goBack = async () => {
  await act(async () => passengerNavigationRef.goBack());
  await settleNavigator();
};

test('the screen can not be left before its new recovery code is saved', async () => {
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), '+12695550100', 'rivers');
  await drawRoute('AccountSecurity', AccountAccessScreen, { mode: 'manage' });
  const routes = [{ name: 'Settings' as const }, { name: 'AccountSecurity' as const, params: { mode: 'manage' } }];
  // Settings is laid beneath the tested screen, so that going back has somewhere to lead and a
  // refusal can be told from having no earlier route.
  await act(async () => passengerNavigationRef.reset({ index: 1, routes }));
  await press('Change password');
  fireEvent.changeText(await screen.findByLabelText('Enter your current password'), 'rivers');
  await press('Next');
  fireEvent.changeText(await screen.findByLabelText('Choose a password'), 'harbour');
  await press('Next');
  fireEvent.changeText(await screen.findByLabelText('Repeat your password'), 'harbour');
  await press('Save');
  await screen.findByRole('button', { name: 'I saved the code' });

  // This goes through the navigator's `beforeRemove` event, not through the device's back button.
  await goBack();
  expect(screen.queryByText('Route Settings')).toBeNull();
  // Closes the alert that the refused attempt opened over the code.
  await press('OK');
  await press('I saved the code');
  await goBack();
  expect(await screen.findByText('Route Settings')).toBeTruthy();
});
