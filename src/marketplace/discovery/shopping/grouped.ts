/** The groups stand in the order of their first items. */
export function groupedBy<Item>(items: readonly Item[], keyOf: (item: Item) => string): Array<[Item, ...Item[]]> {
  const groups = new Map<string, [Item, ...Item[]]>();
  for (const item of items) {
    const group = groups.get(keyOf(item));
    if (group) group.push(item);
    else groups.set(keyOf(item), [item]);
  }
  return [...groups.values()];
}
