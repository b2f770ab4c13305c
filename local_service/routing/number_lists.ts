/** A list of numbers for every key from 0, all in one array: list `key` lies between `starts[key]` and the next start. */
export type NumberLists = { starts: Uint32Array; items: Uint32Array };

/** Puts each item into the lists whose keys `visitKeys` names; it must name the same ones whenever it is asked. */
export function listByKey(
  keys: number,
  items: number,
  visitKeys: (item: number, visit: (key: number) => void) => void,
): NumberLists {
  const starts = new Uint32Array(keys + 1);
  const count = (key: number) => {
    starts[key + 1] = (starts[key + 1] ?? 0) + 1;
  };
  for (let item = 0; item < items; item++) visitKeys(item, count);
  for (let key = 0; key < keys; key++) starts[key + 1] = (starts[key + 1] ?? 0) + (starts[key] ?? 0);

  const lists = new Uint32Array(starts[keys] ?? 0);
  const next = starts.slice();
  let placed = 0;
  const place = (key: number) => {
    const at = next[key] ?? 0;
    lists[at] = placed;
    next[key] = at + 1;
  };
  for (; placed < items; placed++) visitKeys(placed, place);
  return { starts, items: lists };
}
