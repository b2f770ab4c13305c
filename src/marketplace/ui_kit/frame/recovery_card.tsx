import { View } from 'react-native';
import { formatTime } from '../../../localisation/dates';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { type RecoveryKind, recoveryMessage, recoveryText } from '../recovery/recovery_copy';

export type RecoveryIssue = { kind: RecoveryKind };

/** Why the page shows older data, and how old they are. */
export function RecoveryCard({
  issue: { kind },
  language,
  lastReadAt,
}: {
  issue: RecoveryIssue;
  language: AppLanguage;
  lastReadAt?: number | null;
}) {
  const showsOlderData = kind !== 'auth' && kind !== 'privacy' && Number.isFinite(lastReadAt);
  return (
    <View aria-live="polite" collapsable={false} style={kitStyles.card}>
      <OrvaText style={kitStyles.text}>{recoveryMessage(kind, language)}</OrvaText>
      {showsOlderData && (
        <OrvaText style={kitStyles.muted}>
          {[recoveryText(language, 'lastUpdate'), formatTime(new Date(Number(lastReadAt)), language)].join(' · ')}
        </OrvaText>
      )}
    </View>
  );
}
