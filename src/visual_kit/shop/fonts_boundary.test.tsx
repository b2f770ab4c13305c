import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { Text } from 'react-native';
import { loadFont } from '../../platform/fonts';
import { splash } from '../../platform/splash';
import { keepSplash } from '../../toolkit/screen/splash_cover';
import { OrvaFontsBoundary } from './fonts_boundary';

jest.mock('../../platform/fonts', () => ({ loadFont: jest.fn() }));

test('one face that fails holds the shop back until a retry loads it', async () => {
  const hideSplash = jest.spyOn(splash, 'hide');
  keepSplash();
  jest.mocked(loadFont).mockResolvedValue().mockRejectedValueOnce(new Error('no space'));
  await render(
    <OrvaFontsBoundary>
      <Text>Shop</Text>
    </OrvaFontsBoundary>,
  );
  const retry = await screen.findByRole('button', { name: 'Try again' });
  expect(screen.queryByText('Shop')).toBeNull();
  await waitFor(() => expect(hideSplash).toHaveBeenCalled(), { timeout: 2000 });
  await fireEvent.press(retry);
  expect(await screen.findByText('Shop')).toBeOnTheScreen();
});
