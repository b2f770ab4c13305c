import { useLayoutEffect, useRef } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { showAlert } from '../../../platform/dialogs';
import { steadyAppState } from '../../../platform/system_dialogs';
import { Button } from '../controls/button';
import { VisibleActions } from '../controls/visible_actions';
import { kitText } from '../copy/kit_text';
import type { Translate } from '../copy/language_from_t';
import { absentOriginalText } from '../recovery/recovery_copy';

export type PendingHandlers = {
  onReconcile?: () => unknown;
  onRetryOriginal?: () => unknown;
  /** Gives the wait up. Offered once a check has said that it can't settle the write. */
  onAbandon?: () => unknown;
};

/** What the person can do about a write whose result is unknown. The frame makes a new one for each page. */
export function PendingActions({
  t,
  language,
  checkTitle,
  mayRetry,
  mayAbandon,
  locked,
  onReconcile,
  onRetryOriginal,
  onAbandon,
}: PendingHandlers & {
  t: Translate;
  language: AppLanguage;
  /** In place of "Check". */
  checkTitle?: string;
  mayRetry: boolean;
  mayAbandon: boolean;
  locked: boolean;
}) {
  return (
    <VisibleActions>
      {onReconcile && (
        <Button
          literal={checkTitle !== undefined}
          title={checkTitle ?? t('kelvo.reconcile')}
          disabled={locked}
          onPress={onReconcile}
        />
      )}
      {onRetryOriginal && mayRetry && !locked && <RetryButton language={language} onRetry={onRetryOriginal} />}
      {onAbandon && mayAbandon && <CloseWaitButton t={t} language={language} locked={locked} onAbandon={onAbandon} />}
    </VisibleActions>
  );
}

/** Sends once for each drawing, and only in the foreground. */
function RetryButton({ language, onRetry }: { language: AppLanguage; onRetry: () => unknown }) {
  const armed = useRef<typeof onRetry | null>(null);
  useLayoutEffect(() => {
    armed.current = onRetry;
    return () => {
      armed.current = null;
    };
  });
  function press() {
    if (armed.current !== onRetry || steadyAppState.current() !== 'active') return;
    armed.current = null;
    onRetry();
  }
  return <Button title={kitText(language, 'retryOriginal')} onPress={press} />;
}

function CloseWaitButton({
  t,
  language,
  locked,
  onAbandon,
}: {
  t: Translate;
  language: AppLanguage;
  locked: boolean;
  onAbandon: () => unknown;
}) {
  // The dialog may outlive the offer.
  const offered = useRef<typeof onAbandon | null>(null);
  useLayoutEffect(() => {
    offered.current = onAbandon;
    return () => {
      offered.current = null;
    };
  }, [onAbandon]);
  const title = absentOriginalText(language);
  const ask = () =>
    showAlert(title, kitText(language, 'closeWaitWarning'), [
      { text: t('kelvo.cancel'), style: 'cancel' },
      { text: title, style: 'destructive', onPress: () => offered.current?.() },
    ]);
  return <Button title={title} secondary disabled={locked} onPress={ask} />;
}
