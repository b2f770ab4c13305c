import { sha256 } from '../../../sha256';
import type { World } from '../../../world';
import { packagesOf } from '../../business/fulfilment/portions';
import type { OrderLife, Portion } from '../../order_life/life';
import { isPaidDirectly, isReceived } from '../../order_life/money/payments';
import { collectionAt, isFetchedByShopper, isHeldByOthers } from '../../shoppers/collections';
import type { Code } from '../codes';

export type Party = { id: string; name: string };

/** `workId` is the courier's assignment or the market shopper's task. */
export type Collector = Party & { role: 'COURIER' | 'ZEMRA'; workId: string };

export type PackageProgress = { state: 'EXPECTED' | 'HANDED_OVER' | 'ACCEPTED'; revision: number };

/** One portion's way over its seller's counter. */
export type Release = {
  life: OrderLife;
  portion: Portion;
  /** Who gives the goods out, and to whom. The collector doesn't change once somebody has begun. */
  claim: { holder: Party; collector: Collector; revision: number } | null;
  seenBy: Set<string>;
  pickupCode: Code | null;
  cash: { attemptId: string; cashier: Party | null; code: Code | null } | null;
  packages: Map<string, PackageProgress>;
  staleFacts: string[];
};

const create = () => new Map<Portion, Release>();

export function releaseOf(world: World, life: OrderLife, portion: Portion): Release {
  const all = world.part(create);
  const blank = { claim: null, pickupCode: null, cash: null, staleFacts: [] };
  const release = all.get(portion) ?? { ...blank, life, portion, seenBy: new Set(), packages: new Map() };
  all.set(portion, release);
  return release;
}

export function collectorOf({ life, portion, claim }: Release): Collector | null {
  if (claim) return claim.collector;
  const shopper = collectionAt(life, portion.venueId)?.shopper;
  const task = life.venues.find(({ id }) => id === portion.venueId)?.groupId;
  if (shopper && task && isFetchedByShopper(life, portion)) return { ...shopper, role: 'ZEMRA', workId: task };
  return life.assignment && { ...life.assignment.courier, role: 'COURIER', workId: life.assignment.id };
}

/** None until the goods are ready. What a played seller gave out has no progress of its own. */
export function packagesIn(world: World, { life, portion, packages }: Release) {
  if (portion.status !== 'READY' && portion.status !== 'HANDED_OVER') return [];
  return packagesOf(world, life, portion).map((one) => {
    const progress: PackageProgress = packages.get(one.id) ?? { state: 'EXPECTED', revision: 1 };
    packages.set(one.id, progress);
    if (portion.status === 'HANDED_OVER') progress.state = 'ACCEPTED';
    return { ...one, progress };
  });
}

export const isAuthorized = ({ pickupCode }: Release): boolean => pickupCode?.isUsed === true;

export const transfersFor = ({ life, portion }: Release) =>
  life.payments.filter(({ portionId }) => portionId === portion.id);

/** By the buyer's transfer that the seller has confirmed, or else in cash by the collector. */
export function isPaid(release: Release): boolean {
  if (!isPaidDirectly(release.life, release.portion)) return release.cash?.code?.isUsed === true;
  return transfersFor(release).length > 0 && transfersFor(release).every(isReceived);
}

export function releaseBlockers({ life, portion, staleFacts }: Release): string[] {
  if (portion.status === 'HANDED_OVER') return [];
  if (life.cancelled) return ['ORDER_CANCELLED'];
  if (portion.status !== 'READY') return ['CURRENT_REGISTERED_READY_REQUIRED'];
  return isHeldByOthers(life) ? [...life.holds] : staleFacts;
}

export const digestOf = (facts: unknown): string => sha256(JSON.stringify(facts));

/** Names the people and the goods of a release that may go on. */
export function bindingKey(release: Release): string | null {
  const { claim, portion } = release;
  return claim && releaseBlockers(release).length === 0 ? digestOf([portion.id, portion.revision, claim]) : null;
}

/** The two meet from the start. Money and packages that have changed hands stay where they are. */
export function beginMeeting(release: Release, holder: Party, collector: Collector): void {
  release.claim = { holder, collector, revision: (release.claim?.revision ?? 0) + 1 };
  release.seenBy.clear();
  release.pickupCode = null;
}
