import { useLanguagePreference } from '../../../localisation/language_preference';
import { useOfflineVectorMapPackStyleUrl } from '../../../map_clients/style/use_offline_map_style';
import { Notice } from '../../ui_kit/controls/notice';
import type { CommerceMapProps } from './commerce_map_props';
import { CommerceMapRenderer } from './commerce_map_renderer';
import { mapText } from './map_copy';
import { useMapDownload } from './map_download';
import { MapPanel } from './map_parts';

/** Every map of the marketplace. It is drawn from the phone's own map of the country, which it offers to install. */
export function CommerceMap(map: CommerceMapProps) {
  const { country, venues, t } = map;
  const { language } = useLanguagePreference();
  const style = useOfflineVectorMapPackStyleUrl(country);
  const { button, progress, failure } = useMapDownload(country, venues, Boolean(style.styleURL));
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
      {progress}
      {failure ? <Notice text={failure} /> : null}
    </>
  );
}
