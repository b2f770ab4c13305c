import { useEffect, useRef, useState } from 'react';
import { getSignInGeneration } from '../../../core_api/core_client';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { useOfflineVectorMapPackStyleUrl } from '../../../map_clients/style/use_offline_map_style';
import type { MapInstallReport } from '../../../map_packs/gate/map_bootstrap';
import { MapInstallNotice } from '../../../map_packs/gate/map_install_notice';
import { steadyAppState } from '../../../platform/system_dialogs';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { installMapAround, isCountryCode } from './buyer_map_bootstrap';
import type { CommerceMapProps } from './commerce_map_props';
import { CommerceMapRenderer } from './commerce_map_renderer';
import { mapText } from './map_copy';
import { MapPanel } from './map_parts';

type Download = { identity: string; status: 'installing' | 'done' | 'failed'; progress: MapInstallReport };

/** Every map of the marketplace. It is drawn from the phone's own map of the country, which it offers to install. */
export function CommerceMap(map: CommerceMapProps) {
  const { country, venues, t } = map;
  const { language } = useLanguagePreference();
  const style = useOfflineVectorMapPackStyleUrl(country);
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
      () => 'failed' as const,
    );
    running.current = false;
    setDownload((now) => now && { ...now, status });
  }

  // Another country's download still holds the button, but shows nothing else here.
  const installing = download?.status === 'installing';
  const own = download?.identity === identity && !style.styleURL ? download : null;
  const failure = own?.status === 'failed' && mapText(language, 'failed');
  const button = !style.styleURL && isCountryCode(country) && (
    <Button
      title={mapText(language, installing ? 'downloading' : 'download')}
      secondary
      compact
      disabled={installing}
      onPress={install}
    />
  );
  return (
    <>
      {style.ready && !style.styleURL ? (
        <MapPanel height={map.presentationHeight ?? 270} heading={mapText(language, 'unavailable')}>
          <Notice text={failure || t('kelvo.map.unavailable')} />
          {button}
        </MapPanel>
      ) : (
        <CommerceMapRenderer {...map} style={style} />
      )}
      {!style.ready && button}
      {own?.status === 'installing' && <MapInstallNotice key={identity} language={language} progress={own.progress} />}
      {failure ? <Notice text={failure} /> : null}
    </>
  );
}
