/*
 * Keeps the cases of goods that can't go where they were meant to, from opening to the last
 * receipt. openCase stores a case and sets a timer for support's first review, which publishes the
 * plan. Then actOnCase moves each package along: a photo first, then handing over and acceptance,
 * a claimed return that another review decides, or a reported loss. A receipt settles a package.
 * Cases are changed in place, and after an action the caller has to use caseChanged to raise the
 * revision and wake both people.
 */
import { type Fields, fieldsOf, readJson, textOf, trimmed } from '../../../src/toolkit/lenient_values';
import { sha256 } from '../../sha256';
import type { World } from '../../world';
import { changes } from '../ground/changes';
import { provedBytes } from '../ground/proved_bytes';
import { conflict, missing, requireSame } from '../order_life/requests';

const SUPPORT_MS = 4000;

type Mode = 'TRANSFER' | 'RETURN_SELLER' | 'RETURN_EXTERNAL';

export type HeldPackage = {
  id: string;
  product: string;
  label: string;
  /** What support will say. */
  mode: Mode;
  /** The newest photo of each person, by user id. */
  evidence: Map<string, { id: string; condition: string }>;
  /**
   * Set by the custodian's handing over; until then the receiver's acceptance is refused.
   */
  isHandedOver: boolean;
  /** The outcome of a return to an outside seller, until support has looked at it. */
  claimedOutcome: string | null;
  /**
   * Filled when the package is settled by an acceptance, a believed return or a loss; actOnCase no
   * longer finds it after that.
   */
  receiptId: string | null;
  isLost: boolean;
};

/** Goods that their holder can't bring where they were meant to go. */
export type CustodyCase = {
  id: string;
  revision: number;
  orderId: string;
  /**
   * The key tells a shopper's task from a courier's assignment, and is also the name of the
   * parameter in the route's path.
   */
  filedUnder: { task_id: string } | { assignment_id: string };
  custodianId: string;
  receiverId: string;
  /** Until then the receiver sees an incoming transfer. */
  hasReceiverJoined: boolean;
  /**
   * Set by the first review. Before it the plan is empty and nothing can be handed over.
   */
  isPlanned: boolean;
  packages: HeldPackage[];
  releaseId: string | null;
};

const create = (): CustodyCase[] => [];
export const custodyCases = (world: World): CustodyCase[] => world.part(create);

/**
 * The plan shows this digest, and the acknowledgement of an outside return has to repeat it, which
 * ties that record to one package.
 */
const sourceDigest = ({ id }: HeldPackage) => sha256(id);
const isSettled = ({ packages }: CustodyCase) => packages.every(({ receiptId }) => receiptId);

/** A courier releases their case; a market shopper's ends with its last package. */
export const isClosed = (held: CustodyCase): boolean =>
  'task_id' in held.filedUnder ? isSettled(held) : held.releaseId !== null;

/**
 * The revision goes up first because the wakes carry it. The receiver is woken even before
 * joining, as the incoming transfer may be news to them.
 */
export function caseChanged(world: World, held: CustodyCase): void {
  held.revision += 1;
  for (const id of [held.custodianId, held.receiverId]) changes(world).wake(id, held.id, held.revision);
}

/** Support says where the goods go, and believes a return only if its recipient accepted it. */
export function reviewCase(world: World, held: CustodyCase): void {
  const claimed = held.packages.filter(({ claimedOutcome }) => claimedOutcome);
  // Without news the revision must stay: timers and the custody_review operation run this again,
  // and a raised revision would get the next action of an app that holds the old one refused.
  if (held.isPlanned && claimed.length === 0) return;
  held.isPlanned = true;
  for (const one of claimed) {
    // Any other outcome is cleared without a receipt, and the package stays open for a new claim.
    if (one.claimedOutcome === 'ACCEPTED') one.receiptId = world.random.uuid();
    one.claimedOutcome = null;
  }
  caseChanged(world, held);
}

type Opening = Pick<CustodyCase, 'orderId' | 'filedUnder' | 'custodianId' | 'receiverId'> & {
  goods: Array<Pick<HeldPackage, 'id' | 'product' | 'label' | 'mode'>>;
};

/**
 * `filedUnder` is kept as the very object passed in, since `custody_routes.ts` recognises its
 * opened samples by identity; don't copy it. The evidence map is made anew for each package, while
 * the plain values in `untouched` can be shared.
 */
export function openCase(world: World, { goods, ...parties }: Opening): CustodyCase {
  const untouched = { isHandedOver: false, claimedOutcome: null, receiptId: null, isLost: false };
  const held: CustodyCase = {
    ...parties,
    id: world.random.uuid(),
    revision: 1,
    hasReceiverJoined: false,
    isPlanned: false,
    packages: goods.map((one) => ({ ...one, ...untouched, evidence: new Map() })),
    releaseId: null,
  };
  custodyCases(world).push(held);
  world.clock.after(SUPPORT_MS, () => reviewCase(world, held));
  return held;
}

/**
 * A package that goes back to an outside seller is no business of the receiver, so they neither
 * see it nor can act on it.
 */
const packagesFor = (held: CustodyCase, personId: string) =>
  held.packages.filter(({ mode }) => personId === held.custodianId || mode !== 'RETURN_EXTERNAL');

export function caseRecord(held: CustodyCase, personId: string) {
  const packages = packagesFor(held, personId);
  // Packages with a falsy value are left out: when one of two has been handed over, `handover` has
  // a single key.
  const byPackage = (value: (one: HeldPackage) => unknown) =>
    Object.fromEntries(packages.filter(value).map((one) => [one.id, value(one)]));
  return {
    case_id: held.id,
    case_revision: held.revision,
    state: isClosed(held) ? 'REMAINING_PHYSICAL_DUTY_CLOSED' : 'OPEN',
    data: {
      release_receipt_id: held.releaseId,
      plan: byPackage((one) => held.isPlanned && { mode: one.mode, external_source_sha256: sourceDigest(one) }),
      dispositions: byPackage(({ receiptId }) => receiptId && { receipt_id: receiptId }),
      external_ack: byPackage(({ claimedOutcome }) => claimedOutcome && { outcome: claimedOutcome }),
      handover: byPackage(({ isHandedOver }) => isHandedOver && { by: held.custodianId }),
    },
    packages: packages.map(({ id, product, label, evidence }) => ({
      package_id: id,
      revision: 1,
      product_name: product,
      package_label: label,
      required_equipment: ['CLEAN_BAG'],
      own_evidence: evidence.has(personId) ? { ...evidence.get(personId), current: true } : null,
    })),
    financial_reviews: packages.some(({ isLost }) => isLost) ? [{ case_id: held.id, next_action: 'AWAIT_REVIEW' }] : [],
  };
}

function claimReturn(world: World, held: CustodyCase, one: HeldPackage, body: Fields): void {
  // The bytes must match their digest before they are read as JSON, and the record is compared
  // with this case, package and holder before the claim is noted. The receipt waits for the
  // review, 4 s later or sooner by operation.
  const record = fieldsOf(
    readJson(String(provedBytes(body.acknowledgement_content_base64, body.acknowledgement_sha256))),
  );
  const subject = {
    case_id: held.id,
    package_id: one.id,
    holder_user_id: held.custodianId,
    source_sha256: sourceDigest(one),
  };
  requireSame(record, { schema: 'ORVA_EXTERNAL_RETURN_ACK_V1', ...subject }, 'EXTERNAL_ACK_SCOPE_INVALID');
  one.claimedOutcome = textOf(record.outcome);
  world.clock.after(SUPPORT_MS, () => reviewCase(world, held));
}

const SOUND = { package_count_match: true, label_match: true, packaging_safe: true, visible_damage: false };

/** `action` is the last word of the path. */
export function actOnCase(world: World, held: CustodyCase, personId: string, action: string, body: Fields): void {
  const isCustodian = personId === held.custodianId;
  const isTask = 'task_id' in held.filedUnder;
  // Stands before the search for a package, because a settled case has no open package left to
  // find.
  if (action === 'release' && !isTask && isCustodian && isSettled(held)) {
    held.releaseId = world.random.uuid();
    return;
  }
  const one = packagesFor(held, personId).find(({ id, receiptId }) => id === body.package_id && !receiptId);
  if (!one) throw missing('RECOVERY_PACKAGE_NOT_FOUND');
  if (action === 'evidence' && trimmed(body.location_description)) {
    provedBytes(body.content_base64, body.sha256);
    // Replaces the person's earlier photo. An action that still names the old id then ends in a
    // conflict.
    one.evidence.set(personId, { id: world.random.uuid(), condition: textOf(body.condition) });
    return;
  }
  const evidence = one.evidence.get(personId);
  if (!evidence || evidence.id !== body.evidence_id) throw conflict('RECOVERY_CURRENT_EVIDENCE_REQUIRED');
  const isPresent = evidence.condition === 'PRESENT';
  const gives = isCustodian && isPresent && held.isPlanned;
  // Tasks and assignments spell this action differently in their paths.
  if (action === (isTask ? 'hand-over' : 'handover') && gives && one.mode !== 'RETURN_EXTERNAL') {
    one.isHandedOver = true;
  } else if (action === 'external-ack' && gives && one.mode === 'RETURN_EXTERNAL') {
    claimReturn(world, held, one, body);
  } else if (action === 'accept' && !isCustodian && isPresent && one.isHandedOver) {
    requireSame(fieldsOf(body.inspection), SOUND, 'RECOVERY_INSPECTION_FAILED');
    one.receiptId = world.random.uuid();
  } else if (action === 'report-incident' && !isTask && isCustodian && !isPresent) {
    // A loss gets a receipt too, so that the courier can still release the case; caseRecord lists
    // it for a financial review.
    Object.assign(one, { isLost: true, receiptId: world.random.uuid() });
  } else {
    throw conflict('RECOVERY_ACTION_NOT_ALLOWED');
  }
}
