import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../localisation/languages';
import { useSplashCover } from '../../toolkit/screen/splash_cover';
import { type SharedCopyKey, sharedCopy } from '../../visual_kit/entry/shared_copy';
import { orvaColors } from '../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../visual_kit/shop/orva_text';
import { mapInstallActivity } from '../install_activity';
import { IndeterminateMapProgress } from './indeterminate_map_progress';
import {
  createMapBootstrap,
  type MapBootstrapAdapter,
  type MapBootstrapStatus,
  type MapInstallReport,
} from './map_bootstrap';
import { countryLabel, type MapBootstrapCopyKey, mapBootstrapCopy } from './map_bootstrap_copy';
import { downloadFailureText } from './map_install_copy';
import { MapInstallNotice } from './map_install_notice';
import { installReportOf } from './map_install_progress';

type BoundaryProps = {
  country: string;
  /** Whose screen this is; another owner starts over. */
  scope: string;
  language: AppLanguage;
  adapter: MapBootstrapAdapter;
  /** Another way out, below the state. */
  recovery?: ReactNode | ((isInstalling: boolean) => ReactNode);
  isCurrentOwner?: () => boolean;
  /** False inside a screen that keeps to the safe area by itself. */
  safeArea?: boolean;
  children: ReactNode;
};

/** Shows its content once the country's map and routes are on the phone, and until then how to get them. */
export function MapBootstrapBoundary(props: BoundaryProps) {
  return <OwnedBoundary key={JSON.stringify([props.country, props.scope])} {...props} />;
}

function OwnedBoundary({ country, language, adapter, recovery, isCurrentOwner, safeArea, children }: BoundaryProps) {
  const [owned, setOwned] = useState(() => ({ adapter, bootstrap: createMapBootstrap(country, adapter) }));
  if (owned.adapter !== adapter) setOwned({ adapter, bootstrap: createMapBootstrap(country, adapter) });
  const { bootstrap } = owned;
  const { status: found, phase, progress } = useStore(bootstrap.state);
  const activity = useStore(mapInstallActivity, (all) => all[country]);
  const askOwner = useEffectEvent(() => isCurrentOwner?.() ?? true);
  useEffect(() => bootstrap.run(() => askOwner()), [bootstrap]);
  const isCovered = useSplashCover(found === 'checking');

  if (found === 'ready') return children;
  if (isCovered) return null;
  // Also an install that began by itself, or that another screen asked for.
  const status = activity ? 'installing' : found;
  return (
    <MapBootstrapPresentation
      country={country}
      language={language}
      status={status}
      phase={phase}
      installProgress={activity ? installReportOf(activity) : progress}
      onRetry={bootstrap.retry}
      onDownload={() => void bootstrap.install()}
      recovery={typeof recovery === 'function' ? recovery(found === 'installing') : recovery}
      safeArea={safeArea}
    />
  );
}

type TextOf = (language: AppLanguage) => string;
type Page = { heading: TextOf; hint: TextOf; button?: TextOf; downloads?: boolean };

const shared =
  (key: SharedCopyKey): TextOf =>
  (language) =>
    sharedCopy(language, key);
const own =
  (key: MapBootstrapCopyKey): TextOf =>
  (language) =>
    mapBootstrapCopy[language][key];

const preparing: Page = { heading: shared('mapPreparing'), hint: shared('mapHint') };
const failed = { heading: shared('mapFailed'), button: shared('mapRetry') };

const pages: Record<Exclude<MapBootstrapStatus, 'ready'>, Page> = {
  checking: preparing,
  installing: preparing,
  missing: { heading: shared('mapTitle'), hint: own('missing'), button: own('download'), downloads: true },
  failed: { ...failed, hint: shared('mapRetryHint'), downloads: true },
  failedOnFullPhone: {
    ...failed,
    hint: (language) => downloadFailureText(language, sharedCopy(language, 'mapRetryHint'), true),
    downloads: true,
  },
  unavailable: { ...failed, hint: own('unavailable') },
  checkFailed: { ...failed, hint: own('checkFailed'), button: own('checkAgain') },
};

/** The page of the boundary, also for screens that find out the status by themselves. */
export function MapBootstrapPresentation({
  country,
  language,
  status,
  phase = 'catalog',
  installProgress = { stage: 'catalog' },
  onRetry,
  onDownload,
  recovery,
  safeArea = true,
}: {
  country: string;
  language: AppLanguage;
  status: Exclude<MapBootstrapStatus, 'ready'>;
  phase?: string;
  installProgress?: MapInstallReport;
  onRetry: () => void;
  onDownload: () => void;
  recovery?: ReactNode;
  safeArea?: boolean;
}) {
  const { heading, hint, button, downloads } = pages[status];
  const isCompact = !safeArea;
  const Frame = safeArea ? SafeAreaView : View;
  return (
    <Frame style={styles.page}>
      <View style={[styles.header, isCompact && styles.compactHeader]}>
        <OrvaText role="heading" style={[styles.title, isCompact && styles.compactTitle]}>
          {sharedCopy(language, 'mapTitle')}
        </OrvaText>
        <OrvaText style={styles.country}>{countryLabel(country, language)}</OrvaText>
      </View>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.body, isCompact && styles.compactBody]}
      >
        <View testID={`orva-map-check-${phase}`} style={styles.state}>
          <View style={[styles.tile, isCompact && styles.compactTile]}>
            <OrvaIcon name="map" size={isCompact ? 24 : 32} />
          </View>
          <OrvaText role="heading" style={[styles.heading, isCompact && styles.compactHeading]}>
            {heading(language)}
          </OrvaText>
          <OrvaText accessibilityLiveRegion="polite" style={styles.hint}>
            {hint(language)}
          </OrvaText>
          {status === 'checking' && <IndeterminateMapProgress label={sharedCopy(language, 'mapLoading')} />}
          {status === 'installing' && <MapInstallNotice language={language} progress={installProgress} />}
        </View>
        {recovery}
      </ScrollView>
      {button && (
        <View style={[styles.footer, isCompact && styles.compactHeader]}>
          <Pressable
            role="button"
            aria-label={button(language)}
            onPress={downloads ? onDownload : onRetry}
            style={({ pressed }) => [styles.button, pressed && styles.pressed]}
          >
            <OrvaIcon name="refresh-cw" size={20} />
            <OrvaText style={styles.buttonText}>{button(language)}</OrvaText>
          </Pressable>
        </View>
      )}
    </Frame>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: orvaColors.canvas },
  header: { gap: 2, paddingHorizontal: 20, paddingTop: 20, paddingBottom: 12 },
  compactHeader: { paddingHorizontal: 14, paddingTop: 10, paddingBottom: 8 },
  title: { color: orvaColors.text, fontSize: 26, lineHeight: 32, fontWeight: '700' },
  compactTitle: { fontSize: 19, lineHeight: 25 },
  country: { color: orvaColors.muted, fontSize: 15, lineHeight: 21 },
  body: { flexGrow: 1, gap: 20, paddingHorizontal: 20, paddingVertical: 16 },
  compactBody: { gap: 12, paddingHorizontal: 14, paddingVertical: 8 },
  state: { gap: 12 },
  tile: {
    width: 64,
    height: 64,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 18,
    backgroundColor: orvaColors.soft,
  },
  compactTile: { width: 46, height: 46, borderRadius: 14 },
  heading: { color: orvaColors.text, fontSize: 20, lineHeight: 27, fontWeight: '700' },
  compactHeading: { fontSize: 17, lineHeight: 23 },
  hint: { color: orvaColors.muted, fontSize: 15, lineHeight: 21 },
  footer: { paddingHorizontal: 20, paddingTop: 8, paddingBottom: 16 },
  button: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderRadius: 14,
    backgroundColor: orvaColors.accent,
  },
  pressed: { opacity: 0.78 },
  buttonText: { flexShrink: 1, color: orvaColors.text, fontSize: 16, lineHeight: 22, fontWeight: '600' },
});
