import { fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { loadFont } from '../../platform/fonts';
import { OrvaFontsBoundary } from './fonts_boundary';

jest.mock('../../platform/fonts', () => ({ loadFont: jest.fn() }));

test('one face that fails holds the shop back until a retry loads it', async () => {
  jest.mocked(loadFont).mockResolvedValue().mockRejectedValueOnce(new Error('no space'));
  await render(
    <OrvaFontsBoundary>
      <Text>Shop</Text>
    </OrvaFontsBoundary>,
  );
  const retry = await screen.findByRole('button', { name: 'Try again' });
  expect(screen.queryByText('Shop')).toBeNull();
  await fireEvent.press(retry);
  expect(await screen.findByText('Shop')).toBeOnTheScreen();
});
