import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ReactNode } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import type { LocationIssue } from '../app_context/mobile_app_context_owner';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../localisation/language_preference';
import { links } from '../platform/links';
import { locationService } from '../platform/location';
import { useSplashCover } from '../toolkit/screen/splash_cover';
import { ORVA_AUTH_COLORS } from '../visual_kit/entry/auth_colors';
import { OrvaAuthScaffold } from '../visual_kit/entry/auth_scaffold';
import { LanguageSelector } from '../visual_kit/entry/language_selector';
import {
  type MaterialIconName,
  OrvaSystemButton,
  OrvaSystemPanel,
  OrvaSystemText,
} from '../visual_kit/entry/system_controls';
import { locationRecoveryCopy } from './location_recovery_copy';

type LocationRecoveryProps = {
  /** A strip for the ride's map in place of the whole panel. */
  compact?: boolean;
  /** The context came without an issue, yet the caller can't use it. */
  contextIncomplete?: boolean;
  /** Draws the panel alone, for a screen that has a scaffold of its own. */
  embedded?: boolean;
  /** Further controls at the end of the panel. */
  children?: ReactNode;
};

const issueIcons = {
  services_off: 'location-off',
  permission_denied: 'location-disabled',
  approximate: 'location-searching',
  unavailable: 'gps-not-fixed',
  unsupported: 'wrong-location',
  context_error: 'cloud-off',
} as const satisfies Record<Exclude<LocationIssue, 'locating'>, MaterialIconName>;

/** Says why the app doesn't know where the passenger is, and offers what mends it. */
export function LocationRecovery({ compact, contextIncomplete, embedded, children }: LocationRecoveryProps) {
  const { locationIssue, refresh } = useMobileAppContext();
  const { language, setLanguagePreference } = useLanguagePreference();
  const issue = locationIssue ?? (contextIncomplete ? 'context_error' : null);
  const isCovered = useSplashCover(issue === 'locating' && !compact && !embedded);
  if (!issue || isCovered || (compact && issue === 'locating')) return null;

  const copy = locationRecoveryCopy[language];
  const action =
    issue === 'services_off' || issue === 'approximate'
      ? copy.settings
      : issue === 'permission_denied'
        ? copy.allow
        : copy.retry;
  const mend = () => {
    recover(issue, refresh).catch(() => undefined);
  };

  if (compact) {
    return (
      <View style={styles.strip}>
        <Text accessibilityLiveRegion="polite" style={styles.stripText}>
          <Text style={styles.stripIssue}>{copy[issue]}</Text> {copy.active}
        </Text>
        <Pressable
          role="button"
          onPress={mend}
          style={({ pressed }) => [styles.stripButton, pressed && styles.pressed]}
        >
          <Text style={styles.stripAction}>{action}</Text>
        </Pressable>
      </View>
    );
  }

  const panel = (
    <OrvaSystemPanel>
      <View aria-live="polite" collapsable={false} style={styles.issue}>
        <View style={styles.badge} aria-hidden>
          {issue === 'locating' ? (
            <ActivityIndicator color={ORVA_AUTH_COLORS.emeraldBright} aria-hidden />
          ) : (
            <MaterialIcons name={issueIcons[issue]} size={24} color={ORVA_AUTH_COLORS.emeraldBright} />
          )}
        </View>
        <OrvaSystemText style={styles.issueText}>{copy[issue]}</OrvaSystemText>
      </View>
      {issue !== 'locating' && <OrvaSystemButton label={action} icon="refresh" variant="primary" onPress={mend} />}
      <LanguageSelector value={language} onChange={setLanguagePreference} collapsible variant="orva" />
      {children}
    </OrvaSystemPanel>
  );
  return embedded ? panel : <OrvaAuthScaffold>{panel}</OrvaAuthScaffold>;
}

/** After a visit to the settings the return to the app resolves the context again. */
async function recover(issue: LocationIssue, refresh: () => Promise<unknown>): Promise<void> {
  if (issue === 'services_off') {
    await links.openLocationSettings();
    return;
  }
  if (issue === 'approximate') {
    await links.openAppSettings();
    return;
  }
  if (issue === 'permission_denied') {
    const permission = await locationService.getForegroundPermission();
    if (permission.status !== 'granted' && !permission.canAskAgain) {
      await links.openAppSettings();
      return;
    }
    await locationService.requestForegroundPermission();
  }
  await refresh();
}

const styles = StyleSheet.create({
  issue: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  badge: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: ORVA_AUTH_COLORS.badge,
  },
  issueText: { flex: 1, color: ORVA_AUTH_COLORS.white, fontSize: 17, lineHeight: 23, fontWeight: '600' },
  strip: {
    paddingHorizontal: 14,
    paddingTop: 10,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: ORVA_AUTH_COLORS.panelBorder,
    backgroundColor: ORVA_AUTH_COLORS.panelStrong,
  },
  stripText: { color: ORVA_AUTH_COLORS.silver, fontSize: 14, lineHeight: 19 },
  stripIssue: { color: ORVA_AUTH_COLORS.white, fontWeight: '700' },
  stripButton: { minHeight: 44, alignSelf: 'flex-start', justifyContent: 'center', paddingRight: 24 },
  stripAction: { color: ORVA_AUTH_COLORS.emeraldBright, fontSize: 15, lineHeight: 20, fontWeight: '800' },
  pressed: { opacity: 0.72 },
});
