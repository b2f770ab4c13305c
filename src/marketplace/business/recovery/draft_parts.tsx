/*
 * Supplies the pieces that draft pages share for showing reasons, past revisions and page buttons.
 * The components keep no state: the caller passes in the data and the callbacks. cursorPaging
 * turns a pair of cursors into the onBack and onNext that Pager takes, with null for a direction
 * that does not exist.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Value } from '../../ui_kit/controls/value';
import { VisibleActions } from '../../ui_kit/controls/visible_actions';
import { businessReason } from '../../ui_kit/copy/business_copy';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { codeText } from '../../ui_kit/format/status_text';
import type { DraftState } from './draft_page';

/**
 * Both are needed: titles go through t, while businessReason picks its words by language.
 */
type Words = { t: Translate; language: AppLanguage };

/** One of the app's reason codes in words, or a reviewer's own words. */
export function Reason({ t, language, reason, title }: Words & { reason: string | null | undefined; title?: string }) {
  return <Value title={title ?? t('kelvo.reason')} value={businessReason(reason, language)} literal />;
}

/**
 * Shows the revisions in the order of history. The button for more depends on nextRevision not
 * being null, so a revision of 0 would still count as one to fetch.
 */
export function RevisionCards({
  state: { history, nextRevision },
  prefix,
  disabled,
  onMore,
  ...words
}: Words & { state: DraftState; prefix: string; disabled: boolean; onMore: () => unknown }) {
  return (
    <>
      {history.map(({ revision, state, reason }) => (
        <Card key={revision} title={codeText(words.t, prefix, state)}>
          <Reason {...words} reason={reason} />
        </Card>
      ))}
      {nextRevision !== null && (
        <Button secondary title={words.t('kelvo.place.nextHistory')} disabled={disabled} onPress={onMore} />
      )}
    </>
  );
}

type PagerProps = {
  t: Translate;
  disabled: boolean;
  /** Absent where there is no such page. */
  onBack: (() => unknown) | null;
  /**
   * With cursor null and nextCursor 'c2', cursorPaging gives no onBack and an onNext that turns to
   * 'c2'. From there onBack turns to null.
   */
  onNext: (() => unknown) | null;
  /**
   * Keys for t and not finished text, since Pager translates them itself.
   */
  titles?: [back: string, next: string];
};

/** A list of one page has none. */
export function Pager({ t, disabled, onBack, onNext, titles = ['kelvo.back', 'kelvo.place.nextPage'] }: PagerProps) {
  // With one direction available both buttons are drawn and the other is disabled, so they keep
  // their places from page to page.
  if (!onBack && !onNext) return null;
  return (
    <VisibleActions>
      <Button secondary title={t(titles[0])} disabled={disabled || !onBack} onPress={() => onBack?.()} />
      <Button secondary title={t(titles[1])} disabled={disabled || !onNext} onPress={() => onNext?.()} />
    </VisibleActions>
  );
}

/** Of a list with cursors, where the way back leads to the first page. */
export const cursorPaging = (
  { cursor, nextCursor }: Pick<DraftState, 'cursor' | 'nextCursor'>,
  turn: (cursor: string | null) => unknown,
) => ({ onBack: cursor ? () => turn(null) : null, onNext: nextCursor ? () => turn(nextCursor) : null });
