import { ActivityIndicator, StyleSheet } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { ErrorCard } from '../../ui_kit/frame/error_card';
import { type RecoveryKind, recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import type { EngineState } from '../engine/page_engine';
import { recoveryOf } from '../store/buyer_state';
import { useBuyerState, useWorkspace } from '../workspace_context';

type Trouble = Partial<Pick<EngineState<unknown>, 'writing' | 'failure' | 'pending'>> & {
  /** Why the last read failed. */
  lost: RecoveryKind | undefined;
  language: AppLanguage;
  t: Translate;
};

/** A window covers the frame, and with it all that says why a button is off or a request failed. */
export function TroubleInWindow({ writing, failure, pending, lost, language, t }: Trouble) {
  if (writing)
    return <ActivityIndicator aria-label={t('kelvo.loading')} color={orvaColors.accent} style={styles.busy} />;
  if (pending) return <Notice text={t('kelvo.unknownResult')} />;
  if (lost) return <Notice text={recoveryMessage(lost, language)} />;
  return failure ? <ErrorCard error={failure} language={language} t={t} /> : null;
}

export function WindowTrouble() {
  const { language, t } = useWorkspace();
  const trouble = useBuyerState((state) => ({
    writing: state.writing,
    failure: state.failure,
    pending: state.pending,
    lost: recoveryOf(state)?.kind,
  }));
  return <TroubleInWindow {...trouble} language={language} t={t} />;
}

const styles = StyleSheet.create({ busy: { marginBottom: 8 } });
