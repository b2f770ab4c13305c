/*
 * Runs the people hook against mocked answers and checks which people and portraits it lets
 * through. A valid page and portrait serve as the base, and the cases override single fields, so a
 * changed count points to that field. The helpers render the hook, let its first reads settle and
 * hand back the live result with a way to read again.
 */
import { act, renderHook } from '@testing-library/react-native';
import { noConnection, refusal } from '../../../test_kit/marketplace';
import { type PeopleAPI, useOrderPeople } from './order_people';

const person = {
  slot_id: 'slot',
  verification_state: 'CURRENT_APPROVED_WORKING_PROFILE',
  portrait_evidence_id: 'photo',
  portrait_revision: 2,
};
const page = { order_id: 'order', order_revision: 5, items: [person] };
/**
 * Slot and revision repeat those of the person above, and four base64 characters carry the three
 * bytes stated; a case breaks one of these at a time.
 */
const portrait = {
  slot_id: 'slot',
  portrait_revision: 2,
  byte_length: 3,
  content_type: 'image/png',
  content_base64: 'AAAA',
};

type Reply = Record<string, unknown>;

async function draw(api: { orderPeople: jest.Mock; orderPersonPortrait: jest.Mock }) {
  const inputs = {
    api: api as unknown as PeopleAPI,
    order: 'order',
    actor: 'me',
    generation: 1,
    expectedOrderRevision: 5,
  };
  const { result } = renderHook(() => useOrderPeople(inputs));
  // Lets the first page read and the portrait read that follows it settle before a test looks.
  await act(async () => {});
  // A function, because each render replaces `result.current`.
  const people = () => result.current;
  return {
    people,
    // People on the page, then those among them with a portrait: [1, 0] is one person without a
    // picture.
    counts() {
      const items = people().page?.items ?? [];
      return [items.length, items.filter(people().portraitOf).length];
    },
    read: () => act(people().refresh),
  };
}

function serve(pageChanges: Reply = {}, portraitChanges: Reply = {}) {
  return {
    orderPeople: jest.fn(async (): Promise<Reply> => ({ ...page, ...pageChanges })),
    orderPersonPortrait: jest.fn(async (): Promise<Reply> => ({ ...portrait, ...portraitChanges })),
  };
}

// A bad portrait costs only the picture, a bad page the whole list, and neither counts as an
// error. 41 is one above the page limit of 40.
test.each([
  ['all in order', {}, {}, [1, 1]],
  ['a portrait of another person', {}, { slot_id: 'other' }, [1, 0]],
  ['a portrait of another revision', {}, { portrait_revision: 1 }, [1, 0]],
  ['a portrait too large', {}, { byte_length: 65_537 }, [1, 0]],
  ['a portrait of another type', {}, { content_type: 'image/svg+xml' }, [1, 0]],
  ['a person not approved', { items: [{ ...person, verification_state: 'PENDING' }] }, {}, [1, 0]],
  ['another revision of the order', { order_revision: 4 }, {}, [0, 0]],
  ['41 people', { items: Array(41).fill(person) }, {}, [0, 0]],
])('people and portraits with %s', async (_, pageChanges, portraitChanges, counts) => {
  const shown = await draw(serve(pageChanges, portraitChanges));
  expect(shown.counts()).toEqual(counts);
  expect(shown.people().error).toBeNull();
});

test('a later page of people stays through re-reads, and leads back to the first', async () => {
  // The slot echoes the cursor, so the slot shown tells which page was asked for.
  const api = {
    orderPeople: jest.fn(async (_order: string, after: string | null) => ({
      ...page,
      items: [{ ...person, slot_id: after ?? 'first' }],
    })),
    orderPersonPortrait: jest.fn(async () => portrait),
  };
  const { people, read } = await draw(api);
  const shownSlot = () => people().page?.items[0]?.slot_id;
  await act(async () => people().turn('second'));
  await read();
  expect(shownSlot()).toBe('second');
  await act(async () => people().turn(null));
  expect(shownSlot()).toBe('first');
});

test('a portrait outlives a failed read, but not its revision; a refused one empties the list', async () => {
  const api = serve();
  const { people, read, counts } = await draw(api);
  api.orderPeople.mockRejectedValueOnce(noConnection());
  await read();
  expect([counts(), people().isCurrent]).toEqual([[1, 1], false]);
  // The page now names revision 3 while the mock still serves the portrait of revision 2, so the
  // picture goes and the person stays.
  api.orderPeople.mockResolvedValue({ ...page, items: [{ ...person, portrait_revision: 3 }] });
  await read();
  expect([counts(), people().isCurrent]).toEqual([[1, 0], true]);
  api.orderPersonPortrait.mockRejectedValueOnce(refusal(403));
  await read();
  expect(counts()).toEqual([0, 0]);
});
