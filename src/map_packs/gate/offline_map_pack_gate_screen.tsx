import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../../localisation/language_preference';
import { showAlert } from '../../platform/dialogs';
import { isPhoneAlmostFull } from '../../toolkit/phone_room';
import { ORVA_AUTH_COLORS } from '../../visual_kit/entry/auth_colors';
import { OrvaAuthScaffold } from '../../visual_kit/entry/auth_scaffold';
import {
  OrvaSystemButton,
  OrvaSystemPanel,
  OrvaSystemText,
  OrvaSystemTitle,
} from '../../visual_kit/entry/system_controls';
import { type ExtraRegion, listExtraRegions } from '../extra_regions';
import { mapInstallActivity } from '../install_activity';
import { isMapReady } from '../map_readiness';
import { downloadFailureText } from './map_install_copy';
import { installPercent, installReportOf, MapInstallProgress } from './map_install_progress';
import { createMapPackGate, type MapDownloadOutcome, type MapPackGate } from './map_pack_gate';

const progressColors = {
  text: ORVA_AUTH_COLORS.silver,
  track: 'rgba(145, 160, 178, 0.24)',
  fill: ORVA_AUTH_COLORS.emerald,
};

type FailureText = 'noConnection' | 'installFailed' | 'downloadFailed' | 'notReady';
const failureTexts: Partial<Record<MapDownloadOutcome, FailureText>> = {
  not_connected: 'noConnection',
  install_failed: 'installFailed',
  download_failed: 'downloadFailed',
  not_ready: 'notReady',
};

type GateProps = {
  /** Takes over as soon as the map is there. Without it the screen goes back to where it was opened. */
  onInstalled?: () => void;
};

/** Installs the basic map of the country that the app is in, then offers further regions. */
export function OfflineMapPackGateScreen({ onInstalled }: GateProps) {
  const { context } = useMobileAppContext();
  const country = context?.country_code ?? null;
  return country ? <CountryGate key={country} countryCode={country} onInstalled={onInstalled} /> : <NoCountry />;
}

function NoCountry() {
  const { t } = useLanguagePreference();
  return (
    <OrvaAuthScaffold title={t('auth.passenger.title')}>
      <OrvaSystemPanel>
        <OrvaSystemTitle>{t('map.offlineGate.title')}</OrvaSystemTitle>
        <OrvaSystemText>{t('map.offlineGate.helper')}</OrvaSystemText>
        <OrvaSystemButton
          variant="primary"
          icon="download"
          label={t('map.offlineGate.download')}
          disabled
          onPress={() => undefined}
        />
      </OrvaSystemPanel>
    </OrvaAuthScaffold>
  );
}

function CountryGate({ countryCode, onInstalled }: GateProps & { countryCode: string }) {
  const { language, t } = useLanguagePreference();
  const navigation = useNavigation();
  const [gate] = useState(() => createMapPackGate(countryCode, { isKnownMissing: onInstalled !== undefined }));
  const { readiness, downloading } = useStore(gate.state);
  const downloadLabel = useDownloadLabel(countryCode);
  const isReady = readiness !== null && isMapReady(readiness);
  const reportInstalled = useEffectEvent(() => onInstalled?.());
  useEffect(() => gate.run(), [gate]);
  useEffect(() => {
    if (isReady) reportInstalled();
  }, [isReady]);

  function leave(): void {
    if (!onInstalled && navigation.isFocused() && navigation.canGoBack()) navigation.goBack();
  }

  async function download(region?: ExtraRegion): Promise<void> {
    const outcome = await gate.download(region?.chunkIds);
    const failure = failureTexts[outcome];
    if (failure) {
      const message = downloadFailureText(language, t(`map.offlineGate.${failure}Message`), await isPhoneAlmostFull());
      showAlert(t(`map.offlineGate.${failure}Title`), message);
    }
    if (outcome === 'ready' && !region) leave();
  }

  return (
    <OrvaAuthScaffold title={t('auth.passenger.title')}>
      {isReady ? (
        <OrvaSystemPanel>
          <OrvaSystemTitle>{t('map.offlineGate.readyTitle')}</OrvaSystemTitle>
          <OrvaSystemText>{t('map.offlineGate.readyMessage')}</OrvaSystemText>
          <OrvaSystemButton
            variant="primary"
            icon="arrow-forward"
            label={downloading ? downloadLabel : t('map.offlineGate.continue')}
            loading={downloading}
            disabled={downloading}
            onPress={leave}
          />
        </OrvaSystemPanel>
      ) : (
        <MissingMap gate={gate} countryCode={countryCode} onDownload={() => void download()} />
      )}
      {isReady && readiness.manifest && (
        <ExtraRegions
          regions={listExtraRegions(readiness.manifest, readiness.installedChunkIds)}
          countryCode={countryCode}
          downloading={downloading}
          onDownload={(region) => void download(region)}
        />
      )}
    </OrvaAuthScaffold>
  );
}

function useDownloadLabel(countryCode: string): string {
  const { t } = useLanguagePreference();
  const activity = useStore(mapInstallActivity, (all) => all[countryCode]);
  const percent = activity ? installPercent(installReportOf(activity)) : null;
  if (percent === null) return t('map.offlineGate.downloading');
  return t('map.offlineGate.downloadingPercent').replaceAll('{percent}', String(percent));
}

/** Shows every install of the country, also one that began by itself when the country was found. */
function MissingMap({
  gate,
  countryCode,
  onDownload,
}: {
  gate: MapPackGate;
  countryCode: string;
  onDownload: () => void;
}) {
  const { language, t } = useLanguagePreference();
  const { readiness, downloading, rechecking } = useStore(gate.state);
  const activity = useStore(mapInstallActivity, (all) => all[countryCode]);
  const isBusy = downloading || rechecking || activity !== undefined;
  const downloadLabel = useDownloadLabel(countryCode);
  const offer = t(readiness?.mapPackReady ? 'map.offlineGate.downloadMissing' : 'map.offlineGate.download');

  return (
    <OrvaSystemPanel>
      <OrvaSystemTitle>{t('map.offlineGate.title')}</OrvaSystemTitle>
      {!isBusy && (
        <OrvaSystemText>
          {t(readiness?.mapPackReady ? 'map.offlineGate.incomplete' : 'map.offlineGate.helper')}
        </OrvaSystemText>
      )}
      <OrvaSystemText>{t('map.offlineGate.required')}</OrvaSystemText>
      {isBusy ? (
        <MapInstallProgress
          language={language}
          progress={activity ? installReportOf(activity) : { stage: rechecking ? 'verify' : 'catalog' }}
          colors={progressColors}
          detail="bytes"
        />
      ) : (
        <OrvaSystemText tone="muted">{t('map.offlineGate.mobileData')}</OrvaSystemText>
      )}
      <OrvaSystemButton
        variant="primary"
        icon="download"
        label={isBusy ? downloadLabel : offer}
        loading={isBusy}
        disabled={isBusy || readiness === null}
        onPress={onDownload}
      />
    </OrvaSystemPanel>
  );
}

function ExtraRegions({
  regions,
  countryCode,
  downloading,
  onDownload,
}: {
  regions: readonly ExtraRegion[];
  countryCode: string;
  downloading: boolean;
  onDownload: (region: ExtraRegion) => void;
}) {
  const { language, t } = useLanguagePreference();
  const activity = useStore(mapInstallActivity, (all) => all[countryCode]);
  if (regions.length === 0) return null;
  return (
    <OrvaSystemPanel>
      <OrvaSystemTitle>{t('map.offlineGate.regionsTitle')}</OrvaSystemTitle>
      {activity && (
        <MapInstallProgress
          language={language}
          progress={installReportOf(activity)}
          colors={progressColors}
          detail="bytes"
        />
      )}
      {regions.map((region) => {
        const title = region.title ?? t('map.offlineGate.region.wholeCountry');
        return (
          <OrvaSystemButton
            key={region.id}
            variant={region.installed ? 'secondary' : 'primary'}
            icon={region.installed ? 'check' : 'download'}
            label={region.installed ? `${title} · ${t('map.offlineGate.statusInstalled')}` : title}
            disabled={downloading || !region.available || region.installed || region.chunkIds.length === 0}
            onPress={() => onDownload(region)}
          />
        );
      })}
    </OrvaSystemPanel>
  );
}
