import { exactMoney } from '../../rides/fares';
import { idOf } from '../goods/products';
import { shoppersOf, VENUES } from '../goods/venues';
import {
  type Collection,
  type OrderLife,
  type PlacedLine,
  type Portion,
  type Shopper,
  sumOf,
} from '../order_life/life';
import { isPaidDirectly } from '../order_life/money/payments';

export const UNCHOSEN = 'ASSISTED_VENUE_ZEMRA_WORK_TERMS_REQUIRED';
export const AT_WORK = 'CURRENT_ZEMRA_WORK_ALREADY_OFFERED_OR_ACCEPTED';

const shoppersAt = (venueId: unknown): Shopper[] =>
  VENUES.filter(({ id }) => id === venueId)
    .flatMap(shoppersOf)
    .map(({ id, public_name }) => ({ id, name: public_name }));

export const hasCourierLeft = ({ assignment }: OrderLife): boolean =>
  assignment !== null && assignment.state !== 'PREPARING';

/** A shop has no shoppers of its own; one comes to it for a personal pickup. */
export function shoppersFor(life: OrderLife, venueId: string): Shopper[] {
  if (life.cancelled || hasCourierLeft(life)) return [];
  const own = shoppersAt(venueId);
  return own.length > 0 || life.destination ? own : [{ id: idOf('shopper', venueId), name: 'Jamshed' }];
}

export const collectionAt = (life: OrderLife, venueId: string): Collection | undefined =>
  life.collections.find((one) => one.venueId === venueId);

export const linesAt = (life: OrderLife, venueId: string): PlacedLine[] =>
  life.lines.filter((line) => line.venueId === venueId);

export const isUnderWay = (collection: Collection | undefined): boolean =>
  collection !== undefined && collection.state !== 'DECLINED';

export const isTaken = (collection: Collection): boolean => isUnderWay(collection) && collection.state !== 'OFFERED';

/** Goods that the buyer pays for directly wait for the courier. */
export function isFetchedByShopper(life: OrderLife, portion: Portion): boolean {
  const collection = collectionAt(life, portion.venueId);
  return collection !== undefined && isTaken(collection) && !isPaidDirectly(life, portion);
}

export const isGathered = (collection: Collection | undefined): boolean =>
  collection?.state === 'CONSOLIDATED_READY' || collection?.state === 'HANDED_TO_BUYER';

/** Nobody else would get these goods together. */
export const needsShopper = (life: OrderLife, venueId: string): boolean =>
  linesAt(life, venueId).some(({ point }) => !point || !life.destination);

const highestFee = ({ town }: OrderLife): number => Math.round(town.fare.base * 200);

export const feeTerms = (life: OrderLife) => ({
  maximum_fee: exactMoney(highestFee(life)),
  currency: life.town.currency.code,
  fee_policy_revision: 1,
});

/** A tenth of the goods, up to the agreed maximum, which also stands for the fee until they are collected. */
export function feeOf(life: OrderLife, collection: Collection | undefined): number {
  if (!collection || !isTaken(collection)) return 0;
  const goods = sumOf(linesAt(life, collection.venueId).map(({ amount }) => amount));
  if (goods === 0) return 0;
  return isGathered(collection) ? Math.min(highestFee(life), Math.round(goods / 10)) : highestFee(life);
}

export const shopperFees = (life: OrderLife): number => sumOf(life.collections.map((one) => feeOf(life, one)));

/** The most that the buyer may owe the shoppers whom the order needs or has. */
export const highestShopperFees = (life: OrderLife): number =>
  life.venues.filter(({ id }) => needsShopper(life, id) || isUnderWay(collectionAt(life, id))).length *
  highestFee(life);

/** What the shoppers bought at stalls with their own money. */
export const shopperGoods = (life: OrderLife): number =>
  sumOf(life.lines.filter(({ point }) => !point).map(({ amount }) => amount));

/** The courier waits for goods that no seller prepares, and for every collection that has begun. */
export function holdForShoppers(life: OrderLife): void {
  const venues = life.destination ? life.venues.map(({ id }) => ({ id, collection: collectionAt(life, id) })) : [];
  const holds = {
    [UNCHOSEN]: venues.some(({ id, collection }) => needsShopper(life, id) && !isUnderWay(collection)),
    [AT_WORK]: venues.some(({ collection }) => isUnderWay(collection) && !isGathered(collection)),
  };
  for (const [code, isHeld] of Object.entries(holds)) life.holds[isHeld ? 'add' : 'delete'](code);
}

/** Something about the goods is still open, such as a refused line or a changed price. */
export const isHeldByOthers = ({ holds }: OrderLife): boolean =>
  [...holds].some((code) => code !== UNCHOSEN && code !== AT_WORK);

export function moveCollection(collection: Collection, state: Collection['state']): void {
  Object.assign(collection, { state, revision: collection.revision + 1 });
}

/** Takes the place of an offer that was declined. */
export function offerCollection(life: OrderLife, venueId: string, shopper: Shopper, fallback: boolean): void {
  const before = collectionAt(life, venueId);
  const generation = (before?.generation ?? 0) + 1;
  life.collections = [
    ...life.collections.filter((one) => one !== before),
    { venueId, shopper, fallback, generation, state: 'OFFERED', revision: 1, candidates: [] },
  ];
}
