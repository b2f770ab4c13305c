import type { Fields } from '../../../src/toolkit/lenient_values';
import type { Point, TownCountry } from '../../town/countries';
import type { World } from '../../world';
import type { SellingPoint } from '../order_life/life';

export type SourceVenue = {
  id: string;
  revision: number;
  name: string;
  /** By language. */
  names?: Record<string, string>;
  address: string;
  kind: string;
  position: Point;
  town: TownCountry;
};

/** Something that can be put into a basket: a seller's offer, or what a market shopper saw at a stall. */
export type Source = {
  id: string;
  revision: number;
  type: 'REGISTERED_SELLER' | 'ZEMRA_OBSERVED';
  productId: string;
  venue: SourceVenue;
  /** None for an observation. */
  point: SellingPoint | null;
  orderable: boolean;
  /** As its seller has set them; else they follow from `orderable`. */
  standing?: { status: string; availability: string };
  /** By how much the weighed goods may differ from what was asked. */
  tolerancePercent: string | null;
  /** Copied into a line's snapshot as they are, so they may hold more: a photo, the observer. */
  terms: Fields & {
    name: string;
    unit: string;
    family: string;
    unit_price: string;
    quantity_rules?: { minimum: string; step: string; maximum?: string | null };
  };
};

const create = () => new Map<string, Source>();
/** By id. A basket prices its lines from these, and notices when one has changed. */
export const sources = (world: World): Map<string, Source> => world.part(create);

export const findSource = (world: World, isMeant: (source: Source) => boolean): Source | undefined =>
  [...sources(world).values()].find(isMeant);
