/*
 * Draws a public offer as a card, either a tile with the picture on top or a row with the picture
 * at the side. PublicOfferCard works out title, price, badges and seller once, builds one picture
 * and one block of texts from them, and places both in whichever layout `row` selects.
 * Availability and status wording come from the offer helpers, so the button and the status line
 * agree on whether the offer can be chosen. The card holds no state of its own; a press goes out
 * through `onOpen`.
 */
import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { WholeWord } from '../../../visual_kit/shop/whole_word';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { DiscoveryLabels } from '../../ui_kit/controls/discovery_labels';
import { businessName } from '../../ui_kit/copy/business_copy';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { buyerAmount, shoppingUnit } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import { SourceThumbnail } from '../photos/source_thumbnail';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { PublicOffer } from './public_offer';
import {
  offerCopy,
  offerStatusText,
  publicOfferAvailable,
  publicOfferTitle,
  sellerOfferImageSource,
} from './public_offer';

/**
 * An offer that sellerOfferImageSource turns down is passed on as a bare name with `enabled` off,
 * whatever the caller asked. `shown` is spread first, so the props written after it win.
 */
export function SellerOfferImage({
  source,
  scope,
  enabled,
  thumbnailHeight = 96,
  ...shown
}: {
  source: PublicOffer;
  api: KelvoAPI;
  scope: string;
  t: Translate;
  enabled: boolean;
  held?: boolean;
  thumbnailHeight?: number;
  tileFrame?: boolean;
}) {
  const published = sellerOfferImageSource(source);
  return (
    <SourceThumbnail
      {...shown}
      source={published ?? { name: source.name }}
      scopeKey={scope}
      enabled={enabled && published !== null}
      thumbnailHeight={thumbnailHeight}
      compact
      helpTarget44
    />
  );
}

export type PublicOfferCardProps = {
  source: PublicOffer;
  api: KelvoAPI;
  scopeKey: string;
  language: AppLanguage;
  t: Translate;
  enabled: boolean;
  stale?: boolean;
  /**
   * Without it the card draws no action button.
   */
  onOpen?: () => void;
  /** The action chooses the offer in place of refused goods, which only an available one can be. */
  replacement?: boolean;
  showSeller?: boolean;
  row?: boolean;
  rowImageSize?: number;
  tileImageHeight?: number;
  tileImageFrame?: boolean;
  /**
   * Ignored in a row, where the badges stay among the texts.
   */
  overlayLabels?: boolean;
  /**
   * 'seller-row' takes effect just together with `row`.
   */
  presentation?: 'default' | 'seller-row';
  /** These two are a tile's. */
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/**
 * Shows a plus for an available offer and the word for details otherwise. The label for screen
 * readers follows the same choice and adds the title, and the hint carries the status, which the
 * plus alone can't tell.
 */
function OfferAction({ source, language, t, enabled, stale = false, onOpen, replacement }: PublicOfferCardProps) {
  const isAvailable = publicOfferAvailable(source, stale);
  // An unavailable offer can still be pressed to see its details, unless it is meant as a
  // replacement. Stale data disables the button in either case.
  const disabled = !enabled || stale || (replacement === true && !isAvailable);
  const choice = replacement ? t('kelvo.chooseReplacement') : shoppingCopy(language, 'choose');
  const details = offerCopy(language, 'details');
  return (
    <Pressable
      role="button"
      aria-label={dotted(isAvailable ? choice : details, publicOfferTitle(source, language, t))}
      accessibilityHint={offerStatusText(source, stale, language)}
      disabled={disabled}
      onPress={() => onOpen?.()}
      style={[shoppingStyles.add, !isAvailable && styles.details, disabled && styles.off]}
    >
      {isAvailable ? <OrvaIcon name="plus" size={20} /> : <OrvaText style={kitStyles.notice}>{details}</OrvaText>}
    </Pressable>
  );
}

export function PublicOfferCard(props: PublicOfferCardProps) {
  const { source, language, t, stale = false, row, rowImageSize = 80, tileImageHeight = 132 } = props;
  const title = publicOfferTitle(source, language, t);
  // Kept as two parts because the layouts join them differently: '12' and 'kg' become '12/kg'
  // beside a seller row's title, and elsewhere '12 /' and 'kg' with a non-breaking space between,
  // so that the unit can't wrap away from its slash.
  const price = [buyerAmount(source.unit_price, source.currency_code, language), shoppingUnit(source.unit, language)];
  const isSellerRow = row && props.presentation === 'seller-row';
  const isOverlaid = props.overlayLabels && !row;
  // The comparison yields false for an empty list, which React draws as nothing; the bare length
  // would yield 0.
  const badges = source.discovery_labels.length > 0 && (
    <DiscoveryLabels source={source} language={language} stale={stale} />
  );
  // businessName is skipped when there is no seller name, and the point label is still handed on.
  const seller =
    props.showSeller && dotted(source.seller_name && businessName(source.seller_name, language), source.point_label);
  // Boolean turns an empty string into false, because React Native may reject a bare string
  // outside a text element.
  const line = (text: string | false | null | undefined) =>
    Boolean(text) && (
      <OrvaText numberOfLines={1} style={kitStyles.muted}>
        {text}
      </OrvaText>
    );
  // The computed title replaces the offer's name, so an offer without an image source still passes
  // on the title that the card shows. `enabled` stays on for a stale offer even though its button
  // is off, and `held` marks it as stale.
  const image = (
    <SellerOfferImage
      source={{ ...source, name: title }}
      api={props.api}
      scope={props.scopeKey}
      t={t}
      enabled={props.enabled || stale}
      held={stale}
      thumbnailHeight={row ? rowImageSize : tileImageHeight}
      tileFrame={props.tileImageFrame && !row}
    />
  );
  // Both layouts use this block. A seller row has its price beside the title, so the price line
  // below leaves it out. The status line appears for an unavailable or synthetic offer; an
  // available synthetic one therefore reads as available, with DEMO added.
  const texts = (
    <>
      {isSellerRow ? (
        <View style={styles.row}>
          {/* Beside its price a title has half a row. */}
          <WholeWord numberOfLines={2} style={[shoppingStyles.name, shoppingStyles.fill]}>
            {title}
          </WholeWord>
          <OrvaText style={[shoppingStyles.name, styles.rowPrice]}>{price.join('/')}</OrvaText>
        </View>
      ) : (
        <OrvaText numberOfLines={2} style={row ? shoppingStyles.name : [shoppingStyles.name, styles.tileName]}>
          {title}
        </OrvaText>
      )}
      {!isOverlaid && badges}
      {line(source.listing?.variant)}
      {line(source.listing?.pack_description)}
      {line(seller)}
      <View style={shoppingStyles.priceRow}>
        {!isSellerRow && <OrvaText style={shoppingStyles.price}>{price.join(' /\u00a0')}</OrvaText>}
        {props.onOpen && <OfferAction {...props} />}
      </View>
      {(!publicOfferAvailable(source, stale) || source.synthetic) && (
        <OrvaText accessibilityLiveRegion="polite" style={kitStyles.muted}>
          {dotted(offerStatusText(source, stale, language), source.synthetic && offerCopy(language, 'demo'))}
        </OrvaText>
      )}
    </>
  );
  // `style` and `children` reach the tile alone. The overlaid badges come after the picture, so
  // they are painted over it.
  return (
    <BuyerShoppingContext value={language}>
      {row ? (
        <View style={[styles.card, styles.row]}>
          <View style={{ width: rowImageSize }}>{image}</View>
          <View style={shoppingStyles.fill}>{texts}</View>
        </View>
      ) : (
        <View style={[styles.card, props.style]}>
          {image}
          {isOverlaid && badges && <View style={styles.overlay}>{badges}</View>}
          {texts}
          {props.children}
        </View>
      )}
    </BuyerShoppingContext>
  );
}

/**
 * `overlay` lets touches through to what lies beneath it, and `rowPrice` stays under half the
 * width so that the title keeps room at its side.
 */
const styles = StyleSheet.create({
  card: { flexGrow: 1, gap: 2 },
  row: { flexDirection: 'row', gap: 10 },
  tileName: { marginTop: 4 },
  overlay: { position: 'absolute', top: 4, left: 4, right: 4, pointerEvents: 'none' },
  rowPrice: { maxWidth: '48%', textAlign: 'right' },
  details: {
    paddingHorizontal: 10,
    borderWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  off: { opacity: 0.4 },
});
