/*
 * Checks how `readOwnCases` pages through the cases, using a fake endpoint that answers by offset
 * and records its calls.
 */
import { readOwnCases } from './own_cases';

const item = (order_id: string) => ({ order_id, order_revision: 1, case_id: 'case' });

/**
 * The offset of 50 is given in both modes, so the tests can show that a search for one order
 * ignores it.
 */
function search(pageAt: (offset: number) => object, orderId: string | null = 'mine') {
  const ownPaymentRecovery = jest.fn(async (offset = 0) => pageAt(offset));
  return {
    asked: ownPaymentRecovery.mock.calls,
    found: readOwnCases({ ownPaymentRecovery }, { orderId, offset: 50 }, () => true),
  };
}

test("one order's cases are sought from the first page on; all orders are read a page at a time", async () => {
  // The wanted order first appears at offset 150, so four reads are expected: 0, 50, 100 and 150.
  const pageAt = (offset: number) => ({
    items: [item('other'), ...(offset === 150 ? [item('mine')] : [])],
    has_more: true,
  });
  const one = search(pageAt);
  expect(await one.found).toEqual({ items: [item('mine')], hasMore: false });
  expect(one.asked.map(([offset]) => offset)).toEqual([0, 50, 100, 150]);
  expect(await search(pageAt, null).found).toEqual({ items: [item('other')], hasMore: true });
});

// The first page has an item with neither case id nor source, which fails on the first read. The
// second never ends: offsets 0 to 10,000 in steps of 50 make 201 reads.
test.each([
  ['EXACT_PAYMENT_RECOVERY_HANDLES_REQUIRED', { items: [{ order_id: 'mine', order_revision: 1 }] }, 1],
  ['PAYMENT_RECOVERY_PAGE_LIMIT', { items: [], has_more: true }, 201],
])('the search ends with %s', async (code, page, reads) => {
  const { found, asked } = search(() => page);
  await expect(found).rejects.toThrow(code);
  expect(asked).toHaveLength(reads);
});
