/*
 * Draws the pieces that draft pages share: a reason, the earlier revisions of a record, and the
 * page turns of a list. Nothing here keeps state. The caller hands in the draft state, and a turn
 * goes back through its callback with the cursor to read from, or null.
 */
import type { ComponentProps } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { Card } from '../../ui_kit/controls/card';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { PageTurns } from '../../ui_kit/controls/page_turns';
import { Value } from '../../ui_kit/controls/value';
import { businessReason } from '../../ui_kit/copy/business_copy';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { codeText } from '../../ui_kit/format/status_text';
import type { DraftState } from './draft_page';

type Words = { t: Translate; language: AppLanguage };

/** One of the app's reason codes in words, or a reviewer's own words. */
export function Reason({ t, language, reason, title }: Words & { reason: string | null | undefined; title?: string }) {
  return <Value title={title ?? t('kelvo.reason')} value={businessReason(reason, language)} literal />;
}

/**
 * Maps the history's own cursor pair onto the names `cursorPaging` takes. The same state also
 * pages its list, so the two pairs must not be mixed up.
 */
export const historyPaging = (
  { historyCursor, nextRevision }: Pick<DraftState, 'historyCursor' | 'nextRevision'>,
  turn: (after: number | null) => unknown,
) => cursorPaging({ cursor: historyCursor, nextCursor: nextRevision }, turn);

/**
 * Inside the map, `state` is the code of that one revision and hides the page's state. `words` is
 * spread so that each reason gets the same translator and language.
 */
export function RevisionCards({
  state,
  prefix,
  disabled,
  onTurn,
  ...words
}: Words & {
  state: DraftState;
  prefix: string;
  disabled: boolean;
  onTurn: (after: number | null) => unknown;
}) {
  const { t } = words;
  return (
    <>
      {state.history.map(({ revision, state, reason }) => (
        <Card key={revision} title={codeText(t, prefix, state)}>
          <Reason {...words} reason={reason} />
        </Card>
      ))}
      <PageTurns
        {...historyPaging(state, onTurn)}
        t={t}
        titles={[t('kelvo.previous'), t('kelvo.place.nextHistory')]}
        disabled={disabled}
      />
    </>
  );
}

/** The turns of a list in the words of the market places. */
export const Pager = (list: ComponentProps<typeof PageTurns>) => (
  <PageTurns titles={[list.t('kelvo.back'), list.t('kelvo.place.nextPage')]} {...list} />
);
