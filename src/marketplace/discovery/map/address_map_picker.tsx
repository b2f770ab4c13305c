import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileAppContext } from '../../../app_context/mobile_app_context_provider';
import { reverseGeocode } from '../../../map_clients/geocoding';
import { useOfflineVectorMapPackStyleUrl } from '../../../map_clients/style/use_offline_map_style';
import { clock } from '../../../platform/clock';
import { MapCamera, MapView } from '../../../platform/map';
import type { MapCameraHandle, MapPoint, MapViewProps } from '../../../platform/map.types';
import { steadyAppState } from '../../../platform/system_dialogs';
import { isOnEarth } from '../../../toolkit/points';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import type { MapVenue } from './commerce_map_props';
import { firstVenuePoint, mapCoordinate } from './map_coordinate';
import { useMapDownload } from './map_download';
import { MapDot, MapFrame, MapPanel } from './map_parts';
import { registrationLocationBinding } from './registration_location';

const HEIGHT = 260;
const STREET_ZOOM = 16;
const CITY_ZOOM = 14;
/** One that is known more roughly would send the courier to a neighbour. */
const WORST_DEVICE_ACCURACY_M = 50;
const WORLD = { center: [0, 0] as MapPoint, zoom: 2 };
const LOOKUP_LIMIT_MS = 8000;
const LONGEST_STREET = 200;

/** An empty `address` clears the street; without one the street stays. */
export type DraftPoint = {
  lat: string;
  lon: string;
  address?: string;
  /** The phone's own place, which nobody has tapped. */
  isGuess?: boolean;
};

type PickerProps = {
  value: {
    id?: string | null;
    country_code: string;
    city_id?: string | null;
    lat?: string | null;
    lon?: string | null;
    street_or_area?: string | null;
  };
  /** When the form opens: the street goes with the pin, and wasn't typed beside it. */
  streetCameWithPin?: boolean;
  /** The city's, null while they are read. The map opens there when neither the address nor the phone has a point. */
  venues?: readonly MapVenue[] | null;
  t: Translate;
  onDraftPoint: (point: DraftPoint) => void;
};

export const pickedBuyerAddressPoint = ([lon, lat]: MapPoint): DraftPoint | null =>
  isOnEarth(lat, lon) ? { lat: lat.toFixed(6), lon: lon.toFixed(6) } : null;

/** The map in an address form: a tap gives the point, and then the street unless the buyer has typed one. */
export function BuyerAddressMapPicker(picker: PickerProps) {
  const { id, country_code, city_id } = picker.value;
  return <BoundPicker key={JSON.stringify([id, country_code, city_id])} {...picker} />;
}

/** Where the phone stands, if that is in the address's city. */
function useDevicePoint({ country_code, city_id }: PickerProps['value']) {
  const whereabouts = useMobileAppContext();
  const here = registrationLocationBinding(whereabouts);
  const isHere = here?.location.country_code === country_code && here.location.city_id === city_id;
  const isExact = (whereabouts.resolvedLocation?.accuracy ?? Number.POSITIVE_INFINITY) <= WORST_DEVICE_ACCURACY_M;
  return { devicePoint: isHere ? mapCoordinate(here.coordinates) : null, isExact };
}

function BoundPicker(picker: PickerProps) {
  const { t, value, streetCameWithPin, venues } = picker;
  const { devicePoint, isExact } = useDevicePoint(value);
  const { ready, styleURL } = useOfflineVectorMapPackStyleUrl(value.country_code);
  const [failedStyle, setFailedStyle] = useState<unknown>();
  const download = useMapDownload(value.country_code, venues ?? [], Boolean(styleURL));
  const streetOfPin = useRef(streetCameWithPin && mapCoordinate(value) ? value.street_or_area : '');
  if (!ready || (venues === null && !mapCoordinate(value) && !devicePoint)) {
    return (
      <MapPanel height={HEIGHT}>
        <Notice text={t('kelvo.map.loading')} />
      </MapPanel>
    );
  }
  if (!styleURL || failedStyle === styleURL) {
    return (
      <>
        <MapPanel height={HEIGHT} heading={t('kelvo.map.unavailable')}>
          {styleURL ? <AutomaticRead onRead={() => setFailedStyle(undefined)} /> : null}
          {download.failure ? <Notice text={download.failure} /> : null}
          {download.button}
        </MapPanel>
        {download.progress}
      </>
    );
  }
  return (
    <PickerMap
      {...picker}
      devicePoint={devicePoint}
      isExact={isExact}
      streetOfPin={streetOfPin}
      mapStyle={styleURL}
      onFailure={() => setFailedStyle(styleURL)}
    />
  );
}

function PickerMap({
  value,
  venues,
  t,
  onDraftPoint,
  devicePoint,
  isExact,
  streetOfPin,
  mapStyle,
  onFailure,
}: PickerProps & {
  devicePoint: MapPoint | null;
  /** Well enough for a pin that nobody has asked for. */
  isExact: boolean;
  /** Goes with the pin. Any other counts as typed by hand. */
  streetOfPin: RefObject<string | null | undefined>;
  mapStyle: MapViewProps['mapStyle'];
  onFailure: () => void;
}) {
  const currentPoint = mapCoordinate(value);
  const centre = currentPoint ?? devicePoint;
  const cityPoint = firstVenuePoint(venues ?? []);
  const overview = cityPoint ? { center: cityPoint, zoom: CITY_ZOOM } : WORLD;

  const camera = useRef<MapCameraHandle>(null);
  const lookups = useRef(0);
  const isMovedByHand = useRef(false);
  const hasBegun = useRef(false);
  const [loaded, setLoaded] = useState(false);
  // Null once the map has gone.
  const form = useRef<Omit<PickerProps, 't'> | null>(null);
  useLayoutEffect(() => {
    form.current = { value, onDraftPoint };
    return () => {
      form.current = null;
    };
  });

  async function choose(position: MapPoint, isGuess?: boolean) {
    const picked = pickedBuyerAddressPoint(position);
    if (!picked || steadyAppState.current() !== 'active') return;
    const point = isGuess ? { ...picked, isGuess } : picked;
    lookups.current += 1;
    const lookup = lookups.current;
    const isTyped = value.street_or_area?.trim() && value.street_or_area !== streetOfPin.current;
    if (isTyped) return onDraftPoint(point);
    const isAtPoint = ({ lat, lon }: PickerProps['value']) => lat === point.lat && lon === point.lon;
    const expectedStreet = isAtPoint(value) ? (value.street_or_area ?? '') : '';
    streetOfPin.current = expectedStreet;
    onDraftPoint(isAtPoint(value) ? point : { ...point, address: '' });

    const deadline = clock.monotonic() + LOOKUP_LIMIT_MS;
    const found = await reverseGeocode(point.lat, point.lon, { countryCode: value.country_code });
    const address = found.trim().slice(0, LONGEST_STREET);
    const now = form.current;
    if (!address || !now || lookup !== lookups.current || clock.monotonic() > deadline) return;
    const isUntouched = isAtPoint(now.value) && (now.value.street_or_area ?? '') === expectedStreet;
    if (!isUntouched || steadyAppState.current() !== 'active') return;
    streetOfPin.current = address;
    now.onDraftPoint({ ...point, address });
  }

  const startAtDevice = useEffectEvent((_position: string) => {
    if (!devicePoint || isMovedByHand.current || lookups.current > 0 || currentPoint || value.street_or_area) return;
    // Rough places differ from each other, and the map would jump under the finger.
    if (isExact || !hasBegun.current) camera.current?.setCamera({ center: devicePoint, zoom: STREET_ZOOM });
    hasBegun.current = true;
    if (isExact) void choose(devicePoint, true);
  });
  const devicePosition = JSON.stringify([devicePoint, isExact]);
  useEffect(() => {
    if (loaded) startAtDevice(devicePosition);
  }, [loaded, devicePosition]);

  const chooseDevice = () => {
    if (!devicePoint) return;
    camera.current?.setCamera({ center: devicePoint, zoom: STREET_ZOOM });
    void choose(devicePoint);
  };
  // A screen reader's double tap never reaches the map: it chooses where the phone is, and the action says so.
  const forReader = devicePoint && {
    accessible: true,
    role: 'group' as const,
    'aria-label': t(currentPoint ? 'mapPicker.locationSelected' : 'mapPicker.selectLocation'),
    'aria-live': 'polite' as const,
    accessibilityActions: [{ name: 'activate', label: t('home.currentLocation') }],
    onAccessibilityAction: chooseDevice,
  };

  return (
    <>
      <Notice text={t('mapPicker.selectLocation')} />
      <MapFrame height={HEIGHT} collapsable={false} accessibilityActions={[]} {...forReader}>
        <View style={styles.map} importantForAccessibility={forReader ? 'no-hide-descendants' : 'auto'}>
          <MapView
            mapStyle={mapStyle}
            testID="address-map"
            accessibilityLabel={t('kelvo.map.view')}
            onTexture
            ornaments
            onPress={({ coordinate }) => void choose(coordinate)}
            onRegionWillChange={({ isUserInteraction }) => {
              isMovedByHand.current ||= isUserInteraction;
            }}
            onDidFinishLoadingMap={() => setLoaded(true)}
            onDidFailLoadingMap={onFailure}
          >
            <MapCamera ref={camera} initial={centre ? { center: centre, zoom: STREET_ZOOM } : overview} />
            {currentPoint && (
              <MapDot
                id="buyer-address-choice"
                at={currentPoint}
                label={t('mapPicker.locationSelected')}
                style={styles.choice}
              />
            )}
          </MapView>
        </View>
      </MapFrame>
    </>
  );
}

const styles = StyleSheet.create({
  map: { flex: 1 },
  choice: { borderRadius: 9, borderColor: orvaColors.text, backgroundColor: orvaColors.accent },
});
