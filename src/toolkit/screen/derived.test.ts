import { derivedOf } from './derived';
import { createScreenStore } from './screen_store';

test('two screens that are read in turns each keep their own value', () => {
  type State = { name: string; tick: number };
  const greeting = derivedOf<State>()(
    ({ name }) => [name],
    (name) => ({ text: `Hello ${name}` }),
  );
  const screens = ['Maya', 'Noah'].map((name) => createScreenStore<State>({ name, tick: 0 }));
  const read = () => screens.map(({ get }) => greeting(get()));
  const first = read();
  for (const screen of screens) screen.set({ tick: 1 });
  const later = read();
  expect(later).toEqual([{ text: 'Hello Maya' }, { text: 'Hello Noah' }]);
  expect(later.map((value, at) => value === first[at])).toEqual([true, true]);
});
