/*
 * Checks that a portion entry waits for a person, is applied only when both actor and sign-in
 * match, and is settled a single time.
 */
import { renderHook } from '@testing-library/react-native';
import { useSellerPortionEntry } from './portion_entry';

// The current sign-in is 2 in each row. The second identical rerender would add another outcome if
// the entry were not let go.
test.each([
  ['me', 2, 'applied'],
  ['me', 1, 'refused'],
  ['another', 2, 'refused'],
])('an entry for %s in sign-in %i is %s, once', async (actor, generation, outcome) => {
  const entry = { actor, generation, portionId: 'p' };
  const settled: string[] = [];
  const { rerender } = await renderHook(
    ({ person }: { person: string | null }) =>
      useSellerPortionEntry(
        entry,
        person,
        2,
        () => settled.push('applied'),
        () => settled.push('refused'),
      ),
    { initialProps: { person: null } },
  );
  expect(settled).toEqual([]);
  await rerender({ person: 'me' });
  await rerender({ person: 'me' });
  expect(settled).toEqual([outcome]);
});
