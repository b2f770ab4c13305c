/*
 * Draws a place in three forms: a compact list row, a card, and an introduction with a large
 * photo. The card and the introduction share PlacePhoto and PlaceFacts, while the row shows just
 * an icon, the name, the kind and the city. Names, kinds and hours come from the helpers of
 * commerce_search, so the forms agree on them. Opening a place is left to the caller through
 * onOpen.
 */
import { useState } from 'react';
import { Image, type ImageSourcePropType, Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { showAlert } from '../../../platform/dialogs';
import { links } from '../../../platform/links';
import { textOf } from '../../../toolkit/lenient_values';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { territoryCityName } from '../../ui_kit/copy/territory_names';
import { dotted } from '../../ui_kit/format/dotted';
import { amount } from '../../ui_kit/format/reads';
import { placeRefineText, placeText } from '../shopping/place_copy';
import { PlacePlaceholder } from '../shopping/place_placeholder';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { VenueRecord } from './commerce_search';
import { todaysHours, venueKind, venueName } from './commerce_search';
import { PACKAGED_PHOTO_URL } from './packaged_photo';

type Shown = { venue: VenueRecord; language: AppLanguage };

const PACKAGED_PHOTO = require('../../../../assets/design/tondari-market.jpg') as ImageSourcePropType;

/**
 * As a type guard it also rules out null and undefined, so callers can use the address without
 * another check.
 */
const isSecure = (url: string | null | undefined): url is string => url?.startsWith('https://') === true;

export function PlacePhoto({ venue, language, hero = false }: Shown & { hero?: boolean }) {
  // Remembers which address failed instead of a plain flag, so a venue that gets another photo
  // address has that one tried.
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  // The venue's own photo goes before the one in its facts.
  const photo = venue.presentation_photo ?? venue.venue_facts?.presentation_photo;
  const box = [styles.photo, hero && styles.hero];
  const uri = photo?.image_url;
  // The placeholder takes the same box as the photo, so the layout doesn't jump when an image is
  // missing or fails to load.
  if (!photo || !isSecure(uri) || uri === failedUrl) {
    return (
      <View style={box}>
        <PlacePlaceholder language={language} />
      </View>
    );
  }
  // A source that isn't https makes the tap do nothing, and a failure to open the link is
  // swallowed because the photo is still usable without it.
  const openSource = () => isSecure(photo.source_url) && links.openUrl(photo.source_url).catch(() => {});
  return (
    <View>
      <Image
        source={uri === PACKAGED_PHOTO_URL ? PACKAGED_PHOTO : { uri }}
        accessible
        aria-label={venueName(venue, language)}
        resizeMode="cover"
        onError={() => setFailedUrl(uri)}
        style={box}
      />
      {hero && (
        <Pressable
          role="link"
          aria-label={placeText(language, 'photoSource')}
          onPress={openSource}
          style={shoppingStyles.touchRow}
        >
          <OrvaText style={kitStyles.muted}>{dotted(photo.attribution, photo.license)}</OrvaText>
        </Pressable>
      )}
    </View>
  );
}

export function PlaceFacts({ venue, t }: { venue: VenueRecord; t: Translate }) {
  const where = venue.address || venue.description;
  const state = venue.availability?.state;
  // Only OPEN and CLOSED have wording here. In another state the hours stand alone, and with no
  // hours either the line is left out.
  const status = dotted((state === 'OPEN' || state === 'CLOSED') && t(`kelvo.map.open.${state}`), todaysHours(venue));
  return (
    <>
      {Boolean(where) && (
        <OrvaText numberOfLines={2} style={kitStyles.muted}>
          {where}
        </OrvaText>
      )}
      {status !== '' && <OrvaText style={[kitStyles.muted, state === 'OPEN' && styles.open]}>{status}</OrvaText>}
      {typeof venue.distance_km === 'number' && (
        <OrvaText style={kitStyles.muted}>{amount(venue.distance_km, t('kelvo.map.km'))}</OrvaText>
      )}
    </>
  );
}

/**
 * Any kind other than a market or a shopping centre, including a missing one, is drawn with the
 * basket; SUPERMARKET differs from other stores in its title alone. The const assertions keep the
 * icon names as literals, so the icon component can check them.
 */
function kindOf({ venue, language }: Shown) {
  const kind = venueKind(venue);
  if (kind === 'MARKET') return { icon: 'store', title: placeText(language, 'markets') } as const;
  if (kind === 'SHOPPING_CENTER') return { icon: 'building2', title: placeText(language, 'malls') } as const;
  const title = kind === 'SUPERMARKET' ? placeRefineText(language, 'supermarkets') : placeText(language, 'stores');
  return { icon: 'shopping-basket', title } as const;
}

export function PlaceCard({
  venue,
  language,
  t,
  hero,
  compact,
  onOpen,
  disabled,
  openLabel,
}: Shown & {
  t: Translate;
  hero?: boolean;
  compact?: boolean;
  onOpen: () => void;
  disabled?: boolean;
  openLabel?: string;
}) {
  const name = venueName(venue, language);
  // The compact row returns early, so hero, openLabel, the photo and the facts have no effect on
  // it.
  if (compact) {
    const { icon, title } = kindOf({ venue, language });
    return (
      <Pressable role="button" disabled={disabled} onPress={onOpen} style={shoppingStyles.listRow}>
        <View style={shoppingStyles.badge}>
          <OrvaIcon name={icon} size={20} />
        </View>
        <View style={shoppingStyles.fill}>
          <OrvaText style={shoppingStyles.name}>{name}</OrvaText>
          <OrvaText style={kitStyles.muted}>
            {dotted(title, venue.city_name && territoryCityName(venue, textOf(venue.country_code), language))}
          </OrvaText>
        </View>
        <OrvaIcon name="chevron-right" size={20} color={orvaColors.muted} />
      </Pressable>
    );
  }
  // The details button sits beside the main Pressable, not inside it, so tapping it explains the
  // missing hours without opening the place. It appears for the state UNKNOWN and equally when
  // availability or its state is absent, and it still works while the card is disabled.
  return (
    <View style={kitStyles.card}>
      <Pressable
        role="button"
        aria-label={dotted(openLabel, name)}
        disabled={disabled}
        onPress={onOpen}
        style={hero ? shoppingStyles.column : shoppingStyles.touchRow}
      >
        <PlacePhoto venue={venue} language={language} hero={hero} />
        <View style={!hero && shoppingStyles.fill}>
          <View style={shoppingStyles.pills}>
            <OrvaText numberOfLines={2} style={[shoppingStyles.name, shoppingStyles.fill]}>
              {name}
            </OrvaText>
            <OrvaIcon name="arrow-right" size={18} />
          </View>
          <PlaceFacts venue={venue} t={t} />
          {Boolean(openLabel) && <OrvaText style={kitStyles.muted}>{openLabel}</OrvaText>}
        </View>
      </Pressable>
      {(venue.availability?.state ?? 'UNKNOWN') === 'UNKNOWN' && (
        <Pressable
          role="button"
          onPress={() => showAlert(name, placeText(language, 'noHours'))}
          style={shoppingStyles.touchRow}
        >
          <OrvaText style={kitStyles.muted}>{placeRefineText(language, 'details').concat(' ⓘ')}</OrvaText>
        </Pressable>
      )}
    </View>
  );
}

/** A place's photo, name and facts at the foot of its catalogue. */
export function PlaceIntroduction({ venue, language, t, title }: Shown & { t: Translate; title: string }) {
  // The heading shows the caller's title, while the photo's label is still the venue's own name.
  return (
    <View style={shoppingStyles.column}>
      <PlacePhoto venue={venue} language={language} hero />
      <OrvaText role="heading" style={kitStyles.heading}>
        {title}
      </OrvaText>
      <PlaceFacts venue={venue} t={t} />
    </View>
  );
}

/**
 * In the photo's style list hero comes after photo, so it replaces the width and height but keeps
 * the clipping and the rounded corners.
 */
const styles = StyleSheet.create({
  photo: { width: 74, height: 76, overflow: 'hidden', borderRadius: 12 },
  hero: { width: '100%', height: 108 },
  open: { color: orvaColors.success },
});
