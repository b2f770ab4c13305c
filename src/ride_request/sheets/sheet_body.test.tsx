import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { SheetBody } from './sheet_body';

test('the thumb stays tied to the scrolling while the content shrinks and grows', async () => {
  // The phone ties a view's events to the value's node once, when the view appears.
  const driver = jest.requireActual('react-native').NativeModules.NativeAnimatedModule;
  render(
    <SheetBody bottomInset={0}>
      <Text>Everything about the trip</Text>
    </SheetBody>,
  );
  const content = screen.getByText('Everything about the trip');
  for (const height of [900, 0, 900]) {
    await act(async () => void fireEvent(content, 'contentSizeChange', 360, height));
  }
  const values = driver.createAnimatedNode.mock.calls.filter(
    ([, { type }]: [number, { type: string }]) => type === 'value',
  );
  expect(values).toHaveLength(1);
});
