/*
 * Shows a few other offers from the same market and category as a given source, each opening
 * through `onOffer`. One read asks the API for them, and its answer is checked against the
 * source's country, city and market before anything is drawn. The key of that read also serves as
 * the scope key of the thumbnails.
 */
import { Pressable, View } from 'react-native';
import { z } from 'zod';
import type { Fields } from '../../../toolkit/lenient_values';
import { textOf } from '../../../toolkit/lenient_values';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Card } from '../../ui_kit/controls/card';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { shoppingUnit } from '../../ui_kit/format/amounts';
import { shoppingLabel } from '../../ui_kit/format/labels';
import { amount, rows } from '../../ui_kit/format/reads';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { SourceThumbnail } from '../photos/source_thumbnail';
import type { BrowsingProps } from '../reads/commerce_changes';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { PublicOffer } from '../sources/public_offer';
import { publicOfferSchema } from '../sources/public_offer';

/**
 * The market id wins and the venue id stands in when it is blank. Source and answers both go
 * through here, so a source with only `venue_id` 'bazaar' still matches an offer whose `market_id`
 * is 'bazaar'.
 */
const marketOf = (offer: Fields) => textOf(offer.market_id) || textOf(offer.venue_id);

export function BuyerRelatedProducts({
  api,
  source,
  actor,
  generation,
  enabled,
  language,
  t,
  onOffer,
}: Omit<BrowsingProps, 'refreshVersion'> & { source: Fields; onOffer: (offer: PublicOffer) => void }) {
  const market_id = marketOf(source);
  const place = { country_code: textOf(source.country_code), city_id: textOf(source.city_id), market_id };
  const category_id = textOf(source.category_id);
  // Actor, generation and source revision are part of the key, so an answer read for another user
  // or an earlier revision is not taken for this one.
  const key = JSON.stringify([actor, generation, source.id, source.revision, market_id, category_id]);
  const { value: related } = useViewRead({
    key,
    enabled: enabled && Boolean(actor && market_id && category_id),
    // The limit applies before the source itself is dropped: four rows that include it leave three
    // tiles. Parsing comes before filtering, so a single malformed row makes the whole read fail
    // instead of being skipped.
    async read() {
      const answer = await api.offers({ scope: 'VENUE', ...place, category_id, limit: 4, include_facets: false });
      return z
        .array(publicOfferSchema)
        .parse(rows(answer))
        .filter(
          (offer) =>
            offer.id !== source.id &&
            offer.country_code === place.country_code &&
            offer.city_id === place.city_id &&
            marketOf(offer) === market_id,
        );
    },
  });
  return (
    <Card title={shoppingCopy(language, 'related')}>
      {!related?.length && <OrvaText style={kitStyles.muted}>{shoppingCopy(language, 'relatedMissing')}</OrvaText>}
      <View style={shoppingStyles.grid}>
        {related?.map((offer) => {
          // Falls back to the plain name when there is none in the current language. The result
          // serves the tile's label, its thumbnail and its text, so all three agree.
          const name = shoppingLabel(offer.names?.[language] || offer.name, language);
          return (
            <Pressable
              key={offer.id}
              role="button"
              aria-label={name}
              onPress={() => onOffer(offer)}
              style={shoppingStyles.tile}
            >
              <SourceThumbnail api={api} source={{ ...offer, name }} scopeKey={key} enabled={enabled} t={t} />
              <OrvaText style={shoppingStyles.name}>{name}</OrvaText>
              <OrvaText style={kitStyles.muted}>
                {[amount(offer.unit_price, offer.currency_code), shoppingUnit(offer.unit, language)].join(' / ')}
              </OrvaText>
            </Pressable>
          );
        })}
      </View>
    </Card>
  );
}
