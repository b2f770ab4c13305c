import { useEffect, useRef, useState } from 'react';
import { getSignInGeneration } from '../../../core_api/core_client';
import { useLanguagePreference } from '../../../localisation/language_preference';
import type { MapInstallReport } from '../../../map_packs/gate/map_bootstrap';
import { downloadFailureText } from '../../../map_packs/gate/map_install_copy';
import { MapInstallNotice } from '../../../map_packs/gate/map_install_notice';
import { steadyAppState } from '../../../platform/system_dialogs';
import { isPhoneAlmostFull } from '../../../toolkit/phone_room';
import { Button } from '../../ui_kit/controls/button';
import { installMapAround, isCountryCode } from './buyer_map_bootstrap';
import type { MapVenue } from './commerce_map_props';
import { mapText } from './map_copy';

type Download = {
  identity: string;
  status: 'installing' | 'done' | 'failed' | 'failedOnFullPhone';
  progress: MapInstallReport;
};

/** The offer to install a country's map around some venues. Its pieces are empty once the phone has the map. */
export function useMapDownload(country: string, venues: readonly MapVenue[], hasMap: boolean) {
  const { language } = useLanguagePreference();
  const [download, setDownload] = useState<Download | null>(null);
  const running = useRef(false);
  const identity = JSON.stringify([country, getSignInGeneration()]);
  const shownFor = useRef<string | null>(null);
  useEffect(() => {
    shownFor.current = identity;
    return () => {
      shownFor.current = null;
    };
  }, [identity]);

  async function install() {
    const generation = getSignInGeneration();
    const isWanted = () =>
      shownFor.current === identity && generation === getSignInGeneration() && steadyAppState.current() === 'active';
    if (running.current || !isWanted()) return;
    running.current = true;
    setDownload({ identity, status: 'installing', progress: { stage: 'catalog' } });
    const report = ({ stage, ...bytes }: Partial<MapInstallReport>) =>
      setDownload((now) => now && { ...now, progress: stage ? { stage } : { ...now.progress, ...bytes } });
    const status = await installMapAround(country, venues, report, isWanted).then(
      () => 'done' as const,
      async () => ((await isPhoneAlmostFull()) ? 'failedOnFullPhone' : 'failed'),
    );
    running.current = false;
    setDownload((now) => now && { ...now, status });
  }

  // Another country's download still holds the button, but shows nothing else here.
  const installing = download?.status === 'installing';
  const own = download?.identity === identity && !hasMap ? download : null;
  const failure =
    own?.status.startsWith('failed') &&
    downloadFailureText(language, mapText(language, 'failed'), own.status === 'failedOnFullPhone');
  const button = !hasMap && isCountryCode(country) && (
    <Button
      title={mapText(language, installing ? 'downloading' : 'download')}
      secondary
      compact
      disabled={installing}
      onPress={install}
    />
  );
  const progress = own?.status === 'installing' && (
    <MapInstallNotice key={identity} language={language} progress={own.progress} />
  );
  return { button, progress, failure };
}
