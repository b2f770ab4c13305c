/*
 * Drives the selector through its labels, with a fake list of 23 cities on two pages, in the
 * plain, buyer, work and business looks. The load mock records which offsets are asked for, and
 * the tests choose when a read fails or answers late. The automatic read is replaced, so that a
 * test can trigger it by hand.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { BusinessVisualContext, BuyerShoppingContext, WorkVisualContext } from '../../../visual_kit/shop/looks';
import { PagedSelector } from './paged_selector';

/**
 * Jest lifts the mock below above the imports, and lets its factory use an outer variable only if
 * the name starts with "mock".
 */
let mockWake: () => void;
jest.mock('../../ui_kit/frame/automatic_read', () => ({
  AutomaticRead({ onRead }: { onRead: () => void }) {
    mockWake = onRead;
    return null;
  },
}));

/**
 * The numbers go on from the start: cities(20, 3) gives "id 20" to "id 22".
 */
const cities = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `id ${from + index}`, name: `City ${from + index}` }));
const load = jest.fn<Promise<unknown>, [string, string | undefined, number]>();
const selector = (
  <PagedSelector
    title="City"
    searchTitle="Find"
    scope="TJ"
    selected={['id 1']}
    load={load}
    onSelect={() => {}}
    t={String}
  />
);
const press = (name: string) => act(async () => fireEvent.press(screen.getByLabelText(name)));

// Offset 0 gives a full page of twenty, another offset the last three.
beforeEach(() => {
  load.mockReset().mockImplementation(async (_search, _cursor, offset) => cities(offset, offset ? 3 : 20));
});

test('an automatic read keeps the page, also when it fails; a late answer to an old search is dropped', async () => {
  render(selector);
  await screen.findByText('City 0');
  await press('kelvo.more');
  load.mockRejectedValueOnce(new Error('Offline'));
  await act(async () => mockWake());
  // The third call is the automatic read: it repeats offset 20, not the first page, and fails.
  expect(load.mock.calls.map(([, , offset]) => offset)).toEqual([0, 20, 20]);
  expect([screen.queryByText('City 22') !== null, screen.queryByLabelText('kelvo.more')]).toEqual([true, null]);

  // The search for "Du" hangs until answerLate is called, by which time "Ci" has been answered.
  let answerLate = (_: unknown) => {};
  load.mockReturnValueOnce(new Promise((answer) => (answerLate = answer)));
  for (const typed of ['Du', 'Ci']) {
    fireEvent.changeText(screen.getByLabelText('Find'), typed);
    await press('kelvo.search');
  }
  await act(async () => answerLate(cities(90, 1)));
  expect([screen.queryByText('City 0') !== null, screen.queryByText('City 90')]).toEqual([true, null]);
});

test('a saved choice has its name also when it stands on a later page, and the long list closes once one is chosen', async () => {
  const onSelect = jest.fn();
  render(
    <BuyerShoppingContext value="en">
      <PagedSelector {...selector.props} selected={['id 21']} onSelect={onSelect} />
    </BuyerShoppingContext>,
  );
  // "id 21" isn't among the first twenty, so its name must come from the search through further
  // pages.
  await screen.findByLabelText('City: City 21');
  await press('Find');
  await press('City 3');
  expect(onSelect).toHaveBeenCalledWith('id 3');
  expect(screen.getByLabelText('City: City 21')).toBeOnTheScreen();
});

test.each([
  [
    'work',
    <WorkVisualContext key="" value={{ role: 'COURIER', language: 'en' }}>
      {selector}
    </WorkVisualContext>,
  ],
  [
    'business',
    <BusinessVisualContext key="" value={{ identity: '', language: 'en' }}>
      {selector}
    </BusinessVisualContext>,
  ],
])('in the %s look a row names the choice, opens the list and comes back', async (_, drawn) => {
  render(drawn);
  await screen.findByText('City 1');
  await press('City: City 1');
  expect(screen.getByLabelText('City 1')).toBeChecked();
  await press('kelvo.back');
  // "City 1" stands on the closed row as well, so "City 2" is what shows that the list has gone.
  expect(screen.queryByText('City 2')).toBeNull();
});
