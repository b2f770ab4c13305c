import type { AppLanguage } from '../../../localisation/languages';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { PendingActions } from '../../ui_kit/frame/pending_actions';
import type { PointPage, PointPageState } from './point_page';

type Props = { page: PointPage; state: PointPageState; language: AppLanguage; t: Translate };

export function UnknownResult({ page, state, language, t }: Props) {
  if (!state.unresolved) return null;
  return (
    <>
      <Notice text={t('kelvo.unknownResult')} />
      <PendingActions
        t={t}
        language={language}
        mayRetry={false}
        locked={state.writing}
        onReconcile={page.check}
        onAbandon={state.mayAbandon ? page.abandon : undefined}
      />
    </>
  );
}
