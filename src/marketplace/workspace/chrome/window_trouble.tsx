import { ActivityIndicator, StyleSheet } from 'react-native';
import { colors } from '../../../visual_kit/shop/looks';
import { Notice } from '../../ui_kit/controls/notice';
import { ErrorCard } from '../../ui_kit/frame/error_card';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import { recoveryOf } from '../store/buyer_state';
import { useBuyerState, useWorkspace } from '../workspace_context';

/** A window covers the frame, and with it all that says why a button is off or a request failed. */
export function WindowTrouble() {
  const { language, t } = useWorkspace();
  const { writing, failure, pending, lost } = useBuyerState((state) => ({
    writing: state.writing,
    failure: state.failure,
    pending: state.pending,
    lost: recoveryOf(state)?.kind,
  }));
  if (writing) return <ActivityIndicator aria-label={t('kelvo.loading')} color={colors.accent} style={styles.busy} />;
  if (pending) return <Notice text={t('kelvo.unknownResult')} />;
  if (lost) return <Notice text={recoveryMessage(lost, language)} />;
  return failure ? <ErrorCard error={failure} language={language} t={t} /> : null;
}

const styles = StyleSheet.create({ busy: { marginBottom: 8 } });
