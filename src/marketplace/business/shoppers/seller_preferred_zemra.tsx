/*
 * Shows one page of market shoppers for a trading point and lets the seller mark or unmark each of
 * them as preferred. A store made for the business and point holds the page, the offset and the
 * state of reads and writes. The card draws that state and hands each press back to the store, so
 * nothing is changed locally. While the outcome of a write is unknown, the recovery block takes
 * the place of the plain refresh button.
 */
import { Fragment, useState } from 'react';
import { useStore } from 'zustand';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { UnsettledWrite } from '../../ui_kit/frame/unsettled_write';
import { isBusy, shownFailure, usePointPage } from '../point_page/point_page';
import type { PointPageProps } from '../seller_page';
import { PAGE_SIZE, preferredElsewhere, shopperId } from './preference_page';
import { createPreferences, mayChoose } from './preference_store';
import { sellerPreferenceCopy } from './seller_preference_copy';

/** The market shoppers whom a point would rather work with. A preference sends nobody any work. */
export function SellerPreferredZemra(props: PointPageProps) {
  const { api, business, point, generation, enabled, language, t } = props;
  // Built once per mount: later changes of the business or point id don't reach this store, so
  // another point needs a fresh mount.
  const [preferences] = useState(() => createPreferences(api, business.id, point.id));
  const isEnabled = enabled && generation !== null;
  usePointPage(preferences, isEnabled);
  const state = useStore(preferences.store);
  const { page, offset } = state;
  // Governs reading and recovery. Choosing and turning pages depend on the stricter-looking pair
  // below, where the store itself decides through mayChoose.
  const isWaiting = !isEnabled || isBusy(state);
  const hasFailed = shownFailure(state) !== null;
  const disabled = !isEnabled || !mayChoose(state);
  // Candidates come first, then the preferred shoppers that preferredElsewhere adds for this page,
  // so a preference can be removed here too. Both parts share one key space, shopperId.
  const entries = page ? [...page.candidates, ...preferredElsewhere(page)] : [];
  // Null both before the first page has arrived and on the last page; either way the button for
  // more stays off, so the fallback to 0 in its handler is never pressed.
  const next = page?.next_offset ?? null;
  return (
    <Card title={sellerPreferenceCopy(language, 'title')}>
      <AutomaticRead onRead={preferences.load} blocked={isWaiting} />
      <Notice text={sellerPreferenceCopy(language, 'introduction')} />
      {state.reading && <Notice text={t('kelvo.loading')} />}
      {hasFailed && <Notice text={t('kelvo.recovery')} />}
      {hasFailed && !state.unresolved && (
        <Button secondary title={t('kelvo.refresh')} disabled={isWaiting} onPress={preferences.readAgain} />
      )}
      {state.unresolved && (
        <UnsettledWrite
          api={api}
          t={t}
          language={language}
          disabled={isWaiting}
          notice={sellerPreferenceCopy(language, 'unknown')}
          recover={preferences.recover}
        />
      )}
      {entries.map((entry) => (
        <Fragment key={shopperId(entry)}>
          <Button
            literal
            secondary
            title={`${entry.public_name ?? '—'} · ${sellerPreferenceCopy(language, entry.preferred ? 'remove' : 'choose')}`}
            disabled={disabled}
            onPress={() => preferences.toggle(entry)}
          />
          {entry.available === false && <Notice text={sellerPreferenceCopy(language, 'unavailable')} />}
        </Fragment>
      ))}
      {page && entries.length === 0 && <Notice text={t('kelvo.empty')} />}
      <Button
        secondary
        title={t('kelvo.previous')}
        disabled={disabled || offset === 0}
        onPress={() => preferences.turnTo(offset - PAGE_SIZE)}
      />
      <Button
        secondary
        title={t('kelvo.more')}
        disabled={disabled || next === null}
        onPress={() => preferences.turnTo(next ?? 0)}
      />
    </Card>
  );
}
