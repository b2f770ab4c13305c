import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { Pressable, StyleSheet, Text } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { onFirstTap } from '../../platform/double_tap';
import { orvaTheme } from '../../visual_kit/theme';
import { highlighted, RowIcon, SwitchDrawing, sheetCard } from './sheet_controls';

/** Asks for the ride to go to one of the passenger's own drivers. Never disabled: the press says why it can't. */
export function TrustedDriverRouteEntry({
  verified,
  available = false,
  loading = false,
  selected,
  unavailableHint,
  onPress,
}: {
  verified: boolean;
  available?: boolean;
  loading?: boolean;
  selected: boolean;
  unavailableHint?: string | null;
  onPress: () => void;
}) {
  const { t } = useLanguagePreference();
  const isActive = verified && available && !loading;
  const isChecked = isActive && selected;
  const hint = verified && !loading && !available ? unavailableHint : null;
  return (
    <Pressable
      role="switch"
      aria-checked={isChecked}
      aria-label={t(verified ? 'trusted_driver.route_entry' : 'trusted_driver.locked_verification')}
      accessibilityHint={hint ?? undefined}
      onPress={onFirstTap(onPress)}
      style={({ pressed }) => [
        styles.row,
        isChecked && highlighted,
        !verified && styles.locked,
        !isActive && styles.dimmed,
        pressed && styles.pressed,
      ]}
    >
      {isChecked ? (
        <RowIcon name="check" color={orvaTheme.accentInk} fill={orvaTheme.accent} />
      ) : verified ? (
        <RowIcon name={loading ? 'hourglass-empty' : available ? 'verified-user' : 'person-off'} />
      ) : (
        <RowIcon name="lock" color="#1F1600" fill={orvaTheme.warning} />
      )}
      <Text style={[styles.title, isChecked && styles.checkedTitle]}>{t('trusted_driver.title')}</Text>
      {verified ? (
        <SwitchDrawing on={isChecked} dimmed={!isActive} />
      ) : (
        <MaterialIcons name="chevron-right" size={24} color={orvaTheme.warning} aria-hidden />
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    ...sheetCard,
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 12,
    paddingVertical: 8,
  },
  locked: { borderColor: orvaTheme.warning },
  dimmed: { opacity: 0.62 },
  pressed: { opacity: 0.78 },
  title: { flex: 1, color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '700' },
  checkedTitle: { color: orvaTheme.accent },
});
