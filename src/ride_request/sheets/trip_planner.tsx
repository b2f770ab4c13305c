import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { orvaTheme } from '../../visual_kit/theme';
import { type MaterialIconName, SheetButton, sheetCard } from './sheet_controls';

export type TripInputs = {
  pickupText?: string | null;
  destinationText?: string | null;
  /** The trip has a stop while this has text. */
  stopText?: string | null;
  distanceText?: string;
  etaText?: string;
  stopDistanceText?: string;
  stopEtaText?: string;
  onAddStopPress?: () => void;
  onCancelStopPress?: () => void;
  onChangeDestinationPress?: () => void;
  onReset?: () => void;
};

export function TripPlanner({
  pickupText,
  destinationText,
  stopText,
  distanceText,
  etaText,
  stopDistanceText,
  stopEtaText,
  onAddStopPress,
  onCancelStopPress,
  onChangeDestinationPress,
  onReset,
  locked,
  resetLocked,
}: TripInputs & { locked: boolean; resetLocked: boolean }) {
  const { t } = useLanguagePreference();
  return (
    <>
      <View style={styles.card}>
        <Text role="heading" style={styles.title}>
          {t('home.tripPlanner')}
        </Text>
        <TripPoint icon="person-pin-circle" label={t('home.pickup')} value={pickupText || t('home.currentLocation')} />
        {stopText ? (
          <TripPoint
            icon="pause-circle-filled"
            label={t('home.stop')}
            value={stopText}
            details={[stopDistanceText, stopEtaText]}
          >
            {onCancelStopPress && (
              <SheetButton variant="link" label={t('home.cancel')} disabled={locked} onPress={onCancelStopPress} />
            )}
          </TripPoint>
        ) : null}
        <TripPoint
          icon="flag"
          label={t('home.dropoff')}
          value={destinationText || t('home.destination')}
          details={[distanceText, etaText]}
          isLast
        >
          {onChangeDestinationPress && (
            <SheetButton
              variant="link"
              label={t('activeRide.change')}
              disabled={locked}
              onPress={onChangeDestinationPress}
            />
          )}
        </TripPoint>
      </View>
      <View style={styles.buttons}>
        <SheetButton
          label={t('home.addStop').toUpperCase()}
          name={t('home.addStop')}
          disabled={locked || !!stopText}
          onPress={onAddStopPress}
          style={styles.button}
        />
        <SheetButton
          label={t('home.cancel').toUpperCase()}
          name={t('home.cancel')}
          disabled={resetLocked}
          onPress={onReset}
          style={styles.button}
        />
      </View>
    </>
  );
}

function TripPoint({
  icon,
  label,
  value,
  details = [],
  isLast = false,
  children,
}: {
  icon: MaterialIconName;
  label: string;
  value: string;
  details?: readonly (string | undefined)[];
  isLast?: boolean;
  children?: ReactNode;
}) {
  const detail = details.filter(Boolean).join(' · ');
  return (
    <View style={styles.point}>
      <View style={styles.rail}>
        <MaterialIcons name={icon} size={22} color={orvaTheme.accent} aria-hidden />
        {!isLast && <View style={styles.line} />}
      </View>
      <View style={[styles.entry, !isLast && styles.apart]}>
        <View style={styles.texts}>
          <Text style={styles.label}>{label}</Text>
          <Text style={styles.value} numberOfLines={2}>
            {value}
          </Text>
          {detail !== '' && (
            <Text style={styles.detail} numberOfLines={1}>
              {detail}
            </Text>
          )}
        </View>
        {children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...sheetCard, padding: 12 },
  title: { marginBottom: 10, color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '800' },
  point: { flexDirection: 'row', gap: 10 },
  rail: { width: 22, alignItems: 'center' },
  line: { flex: 1, width: 2, marginVertical: 3, borderRadius: 1, backgroundColor: orvaTheme.outline },
  // With large letters the button goes below the address.
  entry: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', columnGap: 8 },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 170 },
  apart: { paddingBottom: 14 },
  label: { color: orvaTheme.textSecondary, fontSize: 12, lineHeight: 16, fontWeight: '600' },
  value: { color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '700' },
  detail: { color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 18 },
  buttons: { flexDirection: 'row', gap: 8 },
  button: { flex: 1 },
});
