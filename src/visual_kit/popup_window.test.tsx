/*
 * Checks that a popup rendered during the splash stays hidden until a page ends the splash.
 */
import { render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { keepSplash, useSplashEnd } from '../toolkit/screen/splash_cover';
import { PopupWindow } from './popup_window';

/**
 * Given up front because the provider holds its children back until it knows the insets, and no
 * native side measures them here.
 */
const metrics = {
  frame: { x: 0, y: 0, width: 360, height: 740 },
  insets: { top: 0, bottom: 0, left: 0, right: 0 },
};

function App({ hasPage }: { hasPage: boolean }) {
  return (
    <SafeAreaProvider initialMetrics={metrics}>
      {hasPage && <Page />}
      <PopupWindow label="News" onClose={() => {}}>
        <Text>A driver wrote</Text>
      </PopupWindow>
    </SafeAreaProvider>
  );
}

/**
 * Stands for the first real page: mounting it ends the splash.
 */
function Page() {
  useSplashEnd();
  return null;
}

test('a window that comes before the first page opens with it, not over the splash picture', async () => {
  keepSplash();
  await render(<App hasPage={false} />);
  expect(screen.queryByText('A driver wrote')).toBeNull();
  await screen.rerender(<App hasPage />);
  expect(screen.getByText('A driver wrote')).toBeVisible();
});
