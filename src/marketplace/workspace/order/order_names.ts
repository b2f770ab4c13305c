import type { AppLanguage } from '../../../localisation/languages';
import type { BuyerOrder } from '../../buyer/checkout/order_record';

type Pair = [id: string | null | undefined, name: string | null | undefined];

const byId = (pairs: Pair[]): Record<string, string> =>
  Object.fromEntries(pairs.flatMap(([id, name]) => (id && name ? [[id, name]] : [])));

/** The names behind the ids that payments and expenses speak of. */
export function orderNames({ data: { lines, venue_groups } }: BuyerOrder, language: AppLanguage) {
  const venueName = (id: string | null | undefined) => {
    const venue = venue_groups.find(({ venue_id }) => venue_id === id)?.venue;
    return venue?.names?.[language] || venue?.name;
  };
  const sourceOf = ({ snapshot }: (typeof lines)[number]) => venueName(snapshot.market_id) || snapshot.market_name;
  return {
    sellerNames: byId(lines.map(({ snapshot }) => [snapshot.business_id, snapshot.seller_name])),
    venueNames: byId(lines.map((line) => [line.snapshot.market_id, sourceOf(line)])),
    lineVenueNames: byId(lines.map((line) => [line.id, sourceOf(line)])),
    lineNames: byId(
      lines.map(({ id, snapshot }) => [id, snapshot.names?.[language] || snapshot.product_name || snapshot.name]),
    ),
  };
}
