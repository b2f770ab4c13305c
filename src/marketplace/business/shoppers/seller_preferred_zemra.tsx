import { Fragment, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../../localisation/languages';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import type { PointPageProps } from '../seller_page';
import { PAGE_SIZE, preferredElsewhere, shopperId } from './preference_page';
import { createPreferences, isHeld, type PreferenceState, type SettleAction } from './preference_store';
import { pilotRecoveryCopy, sellerPreferenceCopy } from './seller_preference_copy';

type RecoveryProps = { state: PreferenceState; language: AppLanguage; onAct(action: SettleAction): unknown };

function PilotOriginalRecovery({ state: { settling, busy, loading }, language, onAct }: RecoveryProps) {
  const actions: SettleAction[] = settling === 'absent' ? ['read', 'retry', 'close'] : ['read'];
  return (
    <>
      <Notice text={pilotRecoveryCopy(language, 'unknown')} />
      {settling && <Notice text={pilotRecoveryCopy(language, 'incomplete')} />}
      {actions.map((action) => (
        <Button
          key={action}
          secondary={action !== 'retry'}
          title={pilotRecoveryCopy(language, action)}
          disabled={busy || loading}
          onPress={() => onAct(action)}
        />
      ))}
    </>
  );
}

/** The market shoppers whom a point would rather work with. A preference sends nobody any work. */
export function SellerPreferredZemra({ api, business, point, generation, enabled, language, t }: PointPageProps) {
  const [preferences] = useState(() => createPreferences(api, business.id, point.id));
  const isEnabled = enabled && generation !== null;
  useEffect(() => (isEnabled ? preferences.open() : undefined), [preferences, isEnabled]);
  const state = useStore(preferences.store);
  const { page, offset } = state;
  const isWaiting = !isEnabled || isHeld(state);
  const disabled = isWaiting || state.failed;
  const entries = page ? [...page.candidates, ...preferredElsewhere(page)] : [];
  const next = page?.next_offset ?? null;
  return (
    <Card title={sellerPreferenceCopy(language, 'title')}>
      <AutomaticRead onRead={preferences.refresh} blocked={isWaiting} />
      <Notice text={sellerPreferenceCopy(language, 'introduction')} />
      {state.loading && <Notice text={t('kelvo.loading')} />}
      {state.failed && <Notice text={t('kelvo.recovery')} />}
      {state.intent && <PilotOriginalRecovery state={state} language={language} onAct={preferences.settle} />}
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
