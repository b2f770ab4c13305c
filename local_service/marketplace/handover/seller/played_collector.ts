/*
 * Plays the courier or market shopper at a counter where a seller has claimed the pickup.
 * collectorMoves reads the shared release and offers the next step: show the pickup code, open a
 * cash payment, type the cashier's code, take the packages. In between it waits for the seller,
 * who enters the pickup code, claims the money and hands the packages over. The operations reveal
 * the collector's side, type the payment code by hand and make goods stale.
 */
import { Refusal } from '../../../refusal';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { orderLives } from '../../order_life/life';
import { isAdvanced } from '../../order_life/money/courier_money';
import { isPaidDirectly, portionAmount } from '../../order_life/money/payments';
import { type Move, move, otherMoves } from '../../order_life/moves';
import { enterCode, isOpen, issueCode } from '../codes';
import { bindingKey, collectorOf, isAuthorized, isPaid, packagesIn, type Release, releaseOf } from './release';

/**
 * Accepts what the seller has handed over, and finishes the portion once all packages are
 * accepted. With two of three handed over, those two become ACCEPTED, the third stays EXPECTED and
 * the portion stays READY, so a later call can take the rest. The progress objects belong to the
 * release, so the changes last.
 */
function takePackages(world: World, release: Release): void {
  const all = packagesIn(world, release).map(({ progress }) => progress);
  for (const one of all)
    if (one.state === 'HANDED_OVER') Object.assign(one, { state: 'ACCEPTED', revision: one.revision + 1 });
  if (all.every(({ state }) => state === 'ACCEPTED')) release.portion.status = 'HANDED_OVER';
}

function collectorMoves(world: World, release: Release): Move[] {
  const { life, portion, claim, cash } = release;
  // bindingKey is null while something blocks the release, such as stale goods, and the collector
  // then stands still.
  if (!claim || !bindingKey(release) || portion.status !== 'READY') return [];
  const { collector } = claim;
  const step = (deed: string, seconds: number, run: () => void) =>
    move(`${collector.name} at ${portion.point.label} ${deed}`, seconds, run);
  // handOverPackages has already required authorization and payment, so packages in this state can
  // be taken at once.
  if (packagesIn(world, release).some(({ progress }) => progress.state === 'HANDED_OVER')) {
    return step('checks and takes the packages', 20, () => takePackages(world, release));
  }
  if (!isAuthorized(release)) {
    // An open code waits for the seller to enter it. If it stops being open without having been
    // used, a new one is shown.
    if (isOpen(world, release.pickupCode)) return [];
    return step('sees the seller and shows the code', 1, () => {
      release.seenBy.add(collector.id);
      release.pickupCode = issueCode(world, 'PICKUP_AUTHORIZATION', true);
    });
  }
  if (isPaid(release) || isPaidDirectly(life, portion)) return [];
  if (!cash) {
    // A market shopper pays out of their own pocket; a courier may have to wait for the buyer's advance.
    if (collector.role === 'COURIER' && !isAdvanced(life)) return [];
    return step('pays', 2, () => {
      // Opens the attempt without a code. The cashier's MONEY_CLAIM adds it, and the move below
      // waits until that code has been shown.
      release.cash = { attemptId: world.random.uuid(), cashier: null, code: null };
    });
  }
  const { code } = cash;
  return code?.wasShown && isOpen(world, code)
    ? step('enters the payment code', 8, () => enterCode(world, code, code.id, code.digits))
    : [];
}

const atCounters = (world: World) =>
  orderLives(world)
    .all()
    .reverse()
    .flatMap((life) => life.portions.map((portion) => releaseOf(world, life, portion)))
    .filter(
      ({ life, portion }) => !life.cancelled && portion.status === 'READY' && life.workedPoints.has(portion.point.id),
    );

export const counterSide = (world: World) =>
  atCounters(world).map((release) => ({
    order: release.life.id,
    point: release.portion.point.label,
    collector: collectorOf(release)?.name ?? null,
    pickup_code: isOpen(world, release.pickupCode) ? release.pickupCode?.digits : null,
    packages: packagesIn(world, release).map(({ label }) => label),
    pays_cash: !isPaidDirectly(release.life, release.portion),
    amount: exactMoney(portionAmount(release.life, release.portion)),
    currency: release.life.town.currency.code,
  }));

/** The courier or market shopper who stands at a counter that a person works. */
export function playCollectors(world: World): void {
  const lives = orderLives(world);
  otherMoves(world).push((life) =>
    life.portions.flatMap((portion) => collectorMoves(world, releaseOf(world, life, portion))),
  );

  world.operations.add(
    'counter_side',
    "What couriers and market shoppers show at the workbench's counters, the newest first: the code to type, and the amount",
    {},
    () => counterSide(world),
  );
  world.operations.add(
    'counter_enter_code',
    "The collector types the cashier's payment code",
    { code: '123456' },
    (input) => {
      const release = atCounters(world).find(({ cash }) => isOpen(world, cash?.code));
      const code = release?.cash?.code;
      const accepted = enterCode(world, code, code?.id, input.code);
      if (release) lives.changed(release.life);
      if (!accepted) throw new Refusal(409, 'This is not the current code.');
    },
  );
  world.operations.add(
    'counter_goods_stale',
    'Photo and batch of the newest ready goods at a counter are too old; false renews them',
    { stale: true },
    ({ stale = true }) => {
      const [release] = atCounters(world);
      if (!release) throw new Refusal(409, 'No goods are ready at a point that a person works.');
      // Stale facts block the release: the collector makes no move and the seller's steps are
      // refused until `stale: false` empties the list.
      release.staleFacts = stale ? ['FRESHNESS_PHOTO_STALE', 'FRESHNESS_BATCH_STALE'] : [];
      lives.changed(release.life);
    },
  );
}
