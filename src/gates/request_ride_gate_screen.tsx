import { Fragment, type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { useStore } from 'zustand';
import type { MobileCountry } from '../app_context/mobile_app_context';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { getSignInGeneration, subscribeSignInGeneration } from '../core_api/core_client';
import { isKelvoBuyer } from '../core_api/edition_profile';
import { usersAPI } from '../core_api/endpoints/users_api';
import { useCommerceRegion } from '../localisation/commerce_region';
import { useLanguagePreference } from '../localisation/language_preference';
import type { AppLanguage } from '../localisation/languages';
import { OfflineMapPackGateScreen } from '../map_packs/gate/offline_map_pack_gate_screen';
import { useSplashCover } from '../toolkit/screen/splash_cover';
import { ORVA_AUTH_COLORS } from '../visual_kit/entry/auth_colors';
import { OrvaAuthScaffold } from '../visual_kit/entry/auth_scaffold';
import { OrvaSystemPanel, OrvaSystemText } from '../visual_kit/entry/system_controls';
import { createCountryCheck, needsMaps } from './country_check';
import { canPrepareCountryReadySummary } from './country_ready';
import { resolveFirstLaunchRecommendedLanguage } from './first_launch_language';
import { FirstLaunchLanguageGate } from './first_launch_language_gate';
import { LocationRecovery } from './location_recovery';

/** What the home routes show: the marketplace in the buyer's edition, else the home screen behind its gates. */
export function RequestRideGateScreen({
  passengerId = '',
  home,
  buyerRoot,
}: {
  passengerId?: string;
  home: ReactNode;
  buyerRoot: ReactNode;
}) {
  const { enabled } = useCommerceRegion();
  if (enabled && isKelvoBuyer()) return <Fragment key={passengerId}>{buyerRoot}</Fragment>;
  return <LegacyRequestRideGate passengerId={passengerId}>{home}</LegacyRequestRideGate>;
}

/** Holds the home screen back until the country, the language and the country's maps are there. */
function LegacyRequestRideGate({ passengerId, children }: { passengerId: string; children: ReactNode }) {
  const { context } = useMobileAppContext();
  const signIn = useSyncExternalStore(subscribeSignInGeneration, getSignInGeneration);
  if (!context) return <LocationRecovery />;
  const owner = JSON.stringify([passengerId, signIn, context.country_code]);
  return (
    <CountryGate key={owner} countryCode={context.country_code}>
      {children}
    </CountryGate>
  );
}

function CountryGate({ countryCode, children }: { countryCode: MobileCountry; children: ReactNode }) {
  const appContext = useMobileAppContext();
  const [check] = useState(() => createCountryCheck(countryCode));
  const { result } = useStore(check.answer);
  useEffect(() => check.run(), [check]);

  function handleLanguageGateComplete(language: AppLanguage): void {
    // The phone's own choice holds, whether or not the server hears of it.
    usersAPI.updateMe({ language }).catch(() => undefined);
    check.amend({ languageGateRequired: false });
  }

  if (appContext.status !== 'ready') return <LocationRecovery />;
  if (!appContext.initialResolutionComplete || !result) return <GateLoading />;
  if (result.languageGateRequired) {
    return (
      <FirstLaunchLanguageGate
        recommendedLanguage={resolveFirstLaunchRecommendedLanguage()}
        onComplete={handleLanguageGateComplete}
      />
    );
  }
  if (needsMaps(result)) {
    return (
      <OfflineMapPackGateScreen onInstalled={() => check.amend({ mapPackReady: true, routingGraphReady: true })} />
    );
  }
  const isConfirmed = canPrepareCountryReadySummary({ ...appContext, mapReady: !needsMaps(result) });
  return isConfirmed ? children : <LocationRecovery contextIncomplete />;
}

function GateLoading() {
  const { ready, t } = useLanguagePreference();
  if (useSplashCover()) return null;
  return (
    <OrvaAuthScaffold title={ready ? t('auth.passenger.title') : ''} scroll={false}>
      <OrvaSystemPanel style={styles.loading}>
        <ActivityIndicator color={ORVA_AUTH_COLORS.emeraldBright} aria-hidden />
        {ready && <OrvaSystemText>{t('map.loadingHome')}</OrvaSystemText>}
      </OrvaSystemPanel>
    </OrvaAuthScaffold>
  );
}

const styles = StyleSheet.create({ loading: { alignItems: 'center', paddingVertical: 24 } });
