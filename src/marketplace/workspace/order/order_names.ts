import type { AppLanguage } from '../../../localisation/languages';
import type { BuyerOrder } from '../../buyer/checkout/order_record';
import { venueName } from '../../discovery/places/commerce_search';

type Pair = [id: string | null | undefined, name: string | null | undefined];

const byId = (pairs: Pair[]): Record<string, string> =>
  Object.fromEntries(pairs.flatMap(([id, name]) => (id && name ? [[id, name]] : [])));

const lineName = ({ snapshot }: BuyerOrder['data']['lines'][number], language: AppLanguage) =>
  snapshot.names?.[language] || snapshot.product_name || snapshot.name;

/**
 * For a record that has the goods' name alone, in whatever language. Where several lines have it, nobody knows which is
 * meant, and it stays as it was sent.
 */
export function goodsName({ data: { lines } }: BuyerOrder, sent: string, language: AppLanguage): string {
  const named = lines.filter(({ snapshot: { names, product_name, name } }) =>
    [product_name, name, ...Object.values(names ?? {})].includes(sent),
  );
  const [line] = named;
  return (line && named.length === 1 && lineName(line, language)) || sent;
}

/** The names behind the ids that payments and expenses speak of. */
export function orderNames({ data: { lines, venue_groups } }: BuyerOrder, language: AppLanguage) {
  const sourceOf = ({ snapshot: { market_id, market_name } }: (typeof lines)[number]) =>
    venueName(venue_groups.find(({ venue_id }) => venue_id === market_id)?.venue, language) || market_name;
  return {
    sellerNames: byId(lines.map(({ snapshot }) => [snapshot.business_id, snapshot.seller_name])),
    venueNames: byId(lines.map((line) => [line.snapshot.market_id, sourceOf(line)])),
    /** For a record that has a venue's plain name alone. */
    placeNames: byId(venue_groups.map(({ venue }) => [venue?.name, venueName(venue, language)])),
    lineVenueNames: byId(lines.map((line) => [line.id, sourceOf(line)])),
    lineNames: byId(lines.map((line) => [line.id, lineName(line, language)])),
  };
}
