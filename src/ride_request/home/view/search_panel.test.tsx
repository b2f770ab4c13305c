import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { homeScreenBench, SCHOOL } from '../../../test_kit/home_screen';
import { phone } from '../../../test_kit/phone';
import { drawInApp } from '../../../test_kit/render';
import { chooseDestination } from '../flows/destination';
import { selectDestinationSearchResult } from '../flows/search';
import { startAddStop } from '../flows/stop';
import { CurrentHome } from './home_context';
import { SearchPanel } from './search_panel';

const bench = homeScreenBench();

test('who has found their house by its name can save it as Home; a search and a choice shut the list', async () => {
  const { home, confirmPickup } = await bench.open();
  await confirmPickup();
  chooseDestination(home, SCHOOL);
  await drawInApp(
    <CurrentHome value={home}>
      <SearchPanel />
    </CurrentHome>,
  );
  const shortcut = () => screen.queryByRole('button', { name: 'Home' });
  const field = (name: string) => screen.getByLabelText(name);
  expect(shortcut()).toBeNull();
  fireEvent(field('Where to go?'), 'focus');
  fireEvent.press(screen.getByRole('button', { name: 'Home' }));
  await waitFor(() => expect(phone.dialogs.current()).toMatchObject({ title: 'Save Home?' }));

  fireEvent.changeText(field('Where to go?'), 'Sc');
  expect(shortcut()).toBeNull();
  act(() => startAddStop(home));
  fireEvent(field('Search stop'), 'focus');
  expect(shortcut()).not.toBeNull();
  act(() => selectDestinationSearchResult(home, { ...SCHOOL, displayName: 'School', shortAddress: '' } as never));
  expect(field('Where to go?')).toBeTruthy();
  expect(shortcut()).toBeNull();
});
