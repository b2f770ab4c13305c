/*
 * Draws goods as a priced row, as a compact row with a heading, or as a full card, for either a
 * line of the order or an offer. If both are given the line wins, and its snapshot supplies name,
 * unit and price. The three shapes share `Photo`, which hands the API, the scope and the enabled
 * flag on to the thumbnail.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { SourceThumbnail } from '../../discovery/photos/source_thumbnail';
import { type PublicOffer, sourceName } from '../../discovery/sources/public_offer';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { completionText } from '../../ui_kit/copy/completion_text';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { buyerAmount, quantityText, shoppingUnit } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import { lineMediaSource } from '../../ui_kit/format/order_presentation';
import { amount } from '../../ui_kit/format/reads';
import type { BasketLine } from '../basket/basket_records';
import { checkoutStyles } from '../checkout/checkout_styles';

/** What the photo of goods is read with. */
export type GoodsSurroundings = { api: KelvoAPI; scope: string; enabled: boolean; language: AppLanguage; t: Translate };

/** A line of the order, or else an offer. */
type GoodsProps = GoodsSurroundings & { line?: BasketLine | null; offer?: PublicOffer | null };

/**
 * Serves as the height of the thumbnail and the width of its wrapper, so a compact photo gets a
 * square place.
 */
const ROW_PHOTO = 60;

/**
 * A line has its media source worked out by `lineMediaSource`, while an offer is passed on as it
 * is.
 */
function Photo({ line, offer, api, scope, enabled, language, t, compact }: GoodsProps & { compact?: boolean }) {
  const source = line?.snapshot ?? offer;
  // An observed item keeps its own kind, whatever its `source_type` says. Other goods use that
  // type, and without one they count as 'REGISTERED_SELLER'.
  const isObserved = source?.source_kind === 'ZEMRA_OBSERVED_ITEM';
  return (
    <View style={compact && styles.photo}>
      <SourceThumbnail
        api={api}
        scopeKey={scope}
        enabled={enabled}
        t={t}
        source={line ? lineMediaSource(line, language) : offer}
        kind={isObserved ? 'ZEMRA_OBSERVED' : (source?.source_type ?? 'REGISTERED_SELLER')}
        thumbnailHeight={compact ? ROW_PHOTO : undefined}
        compact={compact}
        helpTarget44
      />
    </View>
  );
}

/** Photo, name, how much from whom, and what it costs. A line brings its own quantity and total. */
export function GoodsRow(props: GoodsProps & { prefix?: string; quantity?: string; total?: string | null }) {
  const { line, offer, language, t, prefix = '' } = props;
  // The defaults step in only for undefined, so a `total` of null stays null even when the line
  // has a subtotal. An offer brings neither value: with a typed quantity of '2' and no price yet,
  // the row shows the 2 and has no total to format.
  const { quantity = line?.quantity.requested_quantity ?? '', total = line?.quantity.goods_subtotal } = props;
  const source = line?.snapshot ?? offer;
  // The row disappears without goods, whereas `BuyerResolutionProduct` puts a notice in its place.
  if (!source) return null;
  return (
    <View style={styles.row}>
      <Photo {...props} compact />
      <View style={checkoutStyles.fill}>
        <OrvaText style={styles.name}>{prefix + sourceName(source, language, t)}</OrvaText>
        <OrvaText style={checkoutStyles.muted}>
          {dotted(quantityText(quantity, source.unit, language), source.seller_name)}
        </OrvaText>
      </View>
      <OrvaText style={styles.name}>{buyerAmount(total, source.currency_code, language)}</OrvaText>
    </View>
  );
}

/**
 * `compact` is taken out of `props`, so the full card can spread them into `Photo` and get the
 * large picture.
 */
export function BuyerResolutionProduct({ compact = false, ...props }: GoodsProps & { compact?: boolean }) {
  const { line, offer, language, t } = props;
  const source = line?.snapshot ?? offer;
  if (!source) return <Notice text={t('kelvo.detailsUnavailable')} />;
  const heading = completionText(language, line ? 'original' : 'newOffer');
  const name = sourceName(source, language, t);
  // Only a line has an agreed quantity. For an offer this stays empty, so the compact row shows
  // the bare name without the dot, and the card drops the quantity.
  const agreed = line && quantityText(line.quantity.requested_quantity, source.unit, language);
  if (compact) {
    return (
      <View style={[styles.row, styles.above]}>
        <Photo {...props} compact />
        <View style={checkoutStyles.fill}>
          <OrvaText style={checkoutStyles.muted}>{heading}</OrvaText>
          <OrvaText style={styles.name}>{agreed ? `${name} · ${agreed}` : name}</OrvaText>
        </View>
      </View>
    );
  }
  // The price for one unit belongs to the full card alone; the compact row has returned by now.
  const price = `${amount(source.unit_price, source.currency_code)} / ${shoppingUnit(source.unit, language)}`;
  return (
    <Card title={heading}>
      <Photo {...props} />
      <OrvaText style={styles.name}>{name}</OrvaText>
      <OrvaText style={checkoutStyles.body}>{price}</OrvaText>
      {agreed ? <Value title={t('kelvo.agreedQuantity')} value={agreed} /> : null}
    </Card>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  above: { marginBottom: 12 },
  photo: { width: ROW_PHOTO },
  name: { fontSize: 14, lineHeight: 21, fontWeight: '600' },
});
