import { hasSameMembers } from './same_members';

const member = {};

test.each([
  [[1, member], [1, member], true],
  [[1, {}], [1, {}], false],
  [[], undefined, false],
  [{ a: member, b: Number.NaN }, { b: Number.NaN, a: member }, true],
  [{ a: undefined }, { b: undefined }, false],
  [{ 0: 1 }, [1], false],
  [new Map([[1, 1]]), new Map([[1, 2]]), false],
])('%j and %j: %s', (a, b, answer) => expect(hasSameMembers(a, b)).toBe(answer));
