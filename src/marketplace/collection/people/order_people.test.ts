import { noConnection, refusal } from '../../../test_kit/marketplace';
import { createOrderPeople, type PeopleAPI } from './order_people';

const person = {
  slot_id: 'slot',
  verification_state: 'CURRENT_APPROVED_WORKING_PROFILE',
  portrait_evidence_id: 'photo',
  portrait_revision: 2,
};
const page = { order_id: 'order', order_revision: 5, items: [person] };
const portrait = {
  slot_id: 'slot',
  portrait_revision: 2,
  byte_length: 3,
  content_type: 'image/png',
  content_base64: 'AAAA',
};

function shown(pageChanges = {}, portraitChanges = {}) {
  const api = {
    orderPeople: jest.fn(async () => ({ ...page, ...pageChanges })),
    orderPersonPortrait: jest.fn(async () => ({ ...portrait, ...portraitChanges })),
  };
  const people = createOrderPeople(api, 'order', 5);
  people.show();
  async function read() {
    await people.read();
    const { page, portraits } = people.store.getState();
    return [page?.items.length ?? 0, Object.keys(portraits).length];
  }
  return { api, read };
}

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
  expect(await shown(pageChanges, portraitChanges).read()).toEqual(counts);
});

test('a later page of people stays through re-reads, and leads back to the first', async () => {
  const api = {
    orderPeople: jest.fn(async (_order: string, after: string | null) => ({
      ...page,
      items: [{ ...person, slot_id: after ?? 'first' }],
    })),
    orderPersonPortrait: jest.fn(async () => portrait),
  };
  const people = createOrderPeople(api as unknown as PeopleAPI, 'order', 5);
  const shownSlot = () => people.store.getState().page?.items[0]?.slot_id;
  people.show();
  await people.turn('second');
  await people.read();
  expect(shownSlot()).toBe('second');
  await people.turn(null);
  expect(shownSlot()).toBe('first');
});

test('a portrait outlives a failed read, but not its revision; a refused one empties the list', async () => {
  const { api, read } = shown();
  await read();
  api.orderPeople.mockRejectedValueOnce(noConnection());
  expect(await read()).toEqual([1, 1]);
  api.orderPeople.mockResolvedValue({ ...page, items: [{ ...person, portrait_revision: 3 }] });
  expect(await read()).toEqual([1, 0]);
  api.orderPersonPortrait.mockRejectedValueOnce(refusal(403));
  expect(await read()).toEqual([0, 0]);
});
