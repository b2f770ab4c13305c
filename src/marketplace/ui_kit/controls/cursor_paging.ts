/** Where a list's other pages are. Null where there is no such page. */
export type Paging = { onBack: (() => unknown) | null; onNext: (() => unknown) | null };

/**
 * Of a list whose pages replace each other under a cursor. A re-read stays on the page that is shown, so whoever offers
 * the next one offers the way back as well; it leads to the first page, as nothing else is known of those before.
 */
export const cursorPaging = <Cursor extends string | number>(
  { cursor, nextCursor }: { cursor: Cursor | null; nextCursor: Cursor | null | undefined },
  turn: (cursor: Cursor | null) => unknown,
): Paging => ({
  onBack: cursor ? () => turn(null) : null,
  onNext: nextCursor ? () => turn(nextCursor) : null,
});
