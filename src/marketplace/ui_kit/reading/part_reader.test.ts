/*
 * Tests how `PartReader` orders overlapping reads and what it shows in between. A bench replaces
 * the source with reads that hang until the test answers or fails them by index, so each test
 * decides which answer arrives first. The checks look at the cursors asked for and at the state's
 * text, freshness and reading flag.
 */
import { noConnection, refusal } from '../../../test_kit/marketplace';
import { PartReader } from './part_reader';

type Answer = { text: string; generation?: string; next_cursor?: string };

function bench(source: object = {}) {
  // One entry for each read, in order of asking. A promise's executor runs at once, so an entry is
  // there as soon as `read` is called.
  const asked: { cursor: string | null; answer(answer: Answer): void; fail(failure: Error): void }[] = [];
  const read = (cursor: string | null) => new Promise<Answer>((answer, fail) => asked.push({ cursor, answer, fail }));
  const reader = new PartReader<Answer>(() => ({ read, ...source }));
  reader.open();
  // `setImmediate` fires after the waiting promise callbacks, so the reader has dealt with an
  // answer by then.
  const settled = () => new Promise(setImmediate);
  const shown = () => {
    const { value, fresh, reading } = reader.state.getState();
    return [value?.text, fresh, reading];
  };
  return { reader, asked, settled, shown };
}

test('whatever asks during a read gets one more after it, and nobody acts on the answer between', async () => {
  const { reader, asked, settled, shown } = bench();
  void reader.refresh();
  const written = reader.refresh();
  void reader.refresh();
  asked[0]?.answer({ text: 'before the write' });
  await settled();
  // Three refreshes make two reads: the second and third share one. The first answer is shown but
  // not fresh, as it may predate the write.
  expect([asked.length, shown()]).toEqual([2, ['before the write', false, true]]);
  asked[1]?.answer({ text: 'after it' });
  await written;
  expect([asked.length, shown()]).toEqual([2, ['after it', true, false]]);
});

test("the person's own turn of the page waits for no re-read, whose answer comes too late", async () => {
  const { reader, asked, settled, shown } = bench();
  void reader.refresh();
  asked[0]?.answer({ text: 'first', generation: 'one' });
  await settled();
  void reader.refresh();
  const turned = reader.next('more');
  // The turn is asked while the re-read at index 1 still hangs.
  expect(asked.map(({ cursor }) => cursor)).toEqual([null, null, 'more']);
  asked[2]?.answer({ text: 'second', generation: 'one' });
  expect(await turned).toBe(true);
  asked[1]?.answer({ text: 'first, again', generation: 'one' });
  await settled();
  expect(shown()).toEqual(['second', true, false]);
});

test('after a pause it reads at once, though the request of before still hangs', async () => {
  const { reader, asked, settled, shown } = bench();
  void reader.refresh();
  reader.pause();
  void reader.refresh();
  // A refresh during the pause asks for nothing.
  expect(asked).toHaveLength(1);
  reader.open();
  void reader.refresh();
  asked[1]?.answer({ text: 'now' });
  await settled();
  // The old request fails after the new answer and must change neither text nor freshness.
  asked[0]?.fail(noConnection());
  await settled();
  expect(shown()).toEqual(['now', true, false]);
});

test('a bad connection leaves what is shown, unfit to act on; a refusal takes it away', async () => {
  const { reader, asked, settled, shown } = bench();
  void reader.refresh();
  asked[0]?.answer({ text: 'shown' });
  await settled();
  // The order matters: the lost connection must leave 'shown' in place for the refusal to remove.
  for (const [failure, left] of [
    [noConnection(), 'shown'],
    [refusal(403), undefined],
  ] as const) {
    void reader.refresh();
    asked.at(-1)?.fail(failure);
    await settled();
    expect(shown()).toEqual([left, false, false]);
  }
});

describe('a turn goes on behind pages on which nothing would show', () => {
  const page = (at: number, text = '') => ({ text, generation: 'one', next_cursor: `after ${at}` });
  async function turned() {
    const { reader, asked, settled, shown } = bench({ passesOver: ({ text }: Answer) => text === '' });
    const answer = async (given: Answer) => {
      asked.at(-1)?.answer(given);
      await settled();
    };
    void reader.refresh();
    await answer(page(1));
    // The first page is empty too, yet nothing follows it: only a turn passes over pages, not a
    // refresh.
    expect(asked).toHaveLength(1);
    void reader.next('after 1');
    await answer(page(2));
    return { reader, asked, settled, shown, answer };
  }

  test('to the next one with something', async () => {
    const { reader, asked, shown, answer } = await turned();
    await answer(page(3, 'new'));
    expect(asked.map(({ cursor }) => cursor)).toEqual([null, 'after 1', 'after 2']);
    expect(shown()).toEqual(['new', true, false]);
    // The refresh asks for the page the turn landed on, 'after 2'. Its answer is now empty, and
    // the count stays at four because a refresh doesn't move on.
    void reader.refresh();
    expect(asked.at(-1)?.cursor).toBe('after 2');
    await answer(page(3));
    expect(asked).toHaveLength(4);
  });

  test('five at most', async () => {
    const { reader, asked, answer } = await turned();
    for (const at of [3, 4, 5, 6, 7]) await answer(page(at));
    // Seven reads: the first page, the turn to 'after 1', then five more from 'after 2' to 'after
    // 6'. The last is empty as well, and the reader stops there.
    expect(asked).toHaveLength(7);
    expect(reader.state.getState()).toMatchObject({ loading: false, position: { cursor: 'after 6' } });
  });

  test('and on a bad connection resumes where it came to', async () => {
    const { reader, asked, settled, answer } = await turned();
    asked.at(-1)?.fail(noConnection());
    await settled();
    expect(reader.state.getState()).toMatchObject({ loading: false, stale: true, error: expect.any(String) });
    void reader.retry();
    // The failed read asked for 'after 2', but the retry starts from 'after 1', the last page that
    // answered.
    expect(asked.at(-1)?.cursor).toBe('after 1');
    await answer(page(2));
    expect(reader.state.getState()).toMatchObject({ error: null, value: { next_cursor: 'after 2' } });
  });
});
