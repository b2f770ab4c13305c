import { screen, userEvent } from '@testing-library/react-native';
import { drawInApp } from '../../test_kit/render';
import { PassengerQuickActions } from './passenger_quick_actions';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test.each([
  ['changes the place', false, ['changed']],
  ['does nothing while the shortcuts ask to be chosen', true, []],
])('a long press on a shortcut %s', async (_, attention, expected) => {
  const calls: string[] = [];
  const note = (call: string) => () => calls.push(call);
  await drawInApp(
    <PassengerQuickActions attention={attention} onHomePress={note('chosen')} onHomeLongPress={note('changed')} />,
  );
  const user = userEvent.setup();
  await user.longPress(screen.getByLabelText('Home'), { duration: 700 });
  expect(calls).toEqual(expected);
  await user.press(screen.getByLabelText('Home'));
  expect(calls).toEqual([...expected, 'chosen']);
});
