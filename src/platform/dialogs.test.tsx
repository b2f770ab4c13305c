/*
 * Checks dialogs and the back button together, because they compete for the same press: an open
 * dialog gets it before the app's listeners do. The tests press the simulated phone's button and
 * read what `DialogHost` draws. The phone outlives a single test, so it is reset after each.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { appState } from './app_state';
import { onBackButton } from './back_button';
import { simulatedPhone } from './browser_phone/phone.web';
import { DialogHost, showAlert } from './dialogs';

afterEach(() => act(() => simulatedPhone.reset()));

/**
 * `act` lets React finish drawing before the next line looks at the screen.
 */
const back = () => act(() => simulatedPhone.back());

test('dialogs come one after another, and a pressed button closes its own before it acts', () => {
  render(<DialogHost />);
  const answers: string[] = [];
  act(() => {
    showAlert('Cancel the ride?', 'The driver is near.', [
      { text: 'No', style: 'cancel', onPress: () => answers.push('no') },
      { text: 'Yes', onPress: () => showAlert('Cancelled') },
    ]);
    showAlert('No connection', 'Try again.');
  });
  expect(screen.getByRole('alertdialog', { name: 'Cancel the ride?' })).toBeTruthy();
  expect(screen.queryByText('No connection')).toBeNull();
  // The dialog closes first, so 'No connection' moves up, and the 'Cancelled' that this button
  // asks for lines up behind it.
  fireEvent.press(screen.getByText('Yes'));
  expect(screen.getByText('Try again.')).toBeTruthy();
  fireEvent.press(screen.getByText('OK'));
  expect(screen.getByText('Cancelled')).toBeTruthy();
  fireEvent.press(screen.getByText('OK'));
  expect(screen.queryByRole('alertdialog')).toBeNull();
  // Pressing 'Yes' must not run the handler of 'No'.
  expect(answers).toEqual([]);
});

test('the back button closes a dialog before the app hears of it, unless the dialog wants an answer', () => {
  render(<DialogHost />);
  const onDismiss = jest.fn();
  const listener = jest.fn(() => true);
  const remove = onBackButton(listener);
  act(() => {
    showAlert('First', '', undefined, { onDismiss });
    showAlert('Second', '', [{ text: 'Accept' }], { cancelable: false });
  });
  back();
  expect(onDismiss).toHaveBeenCalledTimes(1);
  // 'Second' is not cancelable: the press neither closes it nor goes on to the app's listener.
  back();
  expect(screen.getByText('Second')).toBeTruthy();
  fireEvent.press(screen.getByText('Accept'));
  expect(listener).not.toHaveBeenCalled();
  // With no dialog left, the same press reaches the listener.
  back();
  expect(listener).toHaveBeenCalledTimes(1);
  remove();
});

test('the newest back listener is asked first; unhandled, the app goes to the background and can be reopened', () => {
  render(<DialogHost />);
  const asked: string[] = [];
  const states: string[] = [];
  const unsubscribe = appState.subscribe((state) => states.push(state));
  const removeOld = onBackButton(() => {
    asked.push('old');
    return false;
  });
  const removeNew = onBackButton(() => {
    asked.push('new');
    // True only for the first press, when the list holds just this entry. On the second press it
    // holds two, so the answer is false and the older listener is asked.
    return asked.length === 1;
  });
  back();
  expect([asked, appState.current()]).toEqual([['new'], 'active']);
  back();
  // Both listeners declined the second press, so the phone put the app in the background.
  expect([asked, appState.current()]).toEqual([['new', 'new', 'old'], 'background']);
  // This text belongs to the phone's own screen over the app; pressing it brings the app to the
  // front.
  fireEvent.press(screen.getByText('Tap to open it'));
  expect(states).toEqual(['background', 'active']);
  removeOld();
  removeNew();
  unsubscribe();
});
