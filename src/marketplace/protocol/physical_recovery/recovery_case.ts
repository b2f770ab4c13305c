/*
 * Describes the shape of the lists and cases that the service answers with, and holds the pure
 * rules over them: which case to show, when one is closed or may be released, what a package
 * allows now, and how an action is worded in a request. Answers are parsed by the schemas first,
 * and the rules work on the parsed types. Plans, dispositions and handovers are maps by package id
 * inside `data`, so a rule looks a package up there and takes a missing entry as not having
 * happened.
 */
import { z } from 'zod';
import { manyOf, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

/** A market shopper's case is filed under the task, a courier's under the assignment. */
const filed = { task_id: maybeText, assignment_id: maybeText };

const itemSchema = z.object({ ...filed, case_id: z.string(), order_id: maybeText, party: maybeText });
export type PhysicalRecoveryItem = z.infer<typeof itemSchema>;

const candidateSchema = z.object({
  task_id: z.string(),
  order_id: maybeText,
  trigger: z.string(),
  venue_name: maybeText,
  accepted_at: maybeText,
  task_revision: z.number(),
  assignment_generation: z.number(),
});
export type AcceptedDutyCandidate = z.infer<typeof candidateSchema>;

export const ownListSchema = z.object({ items: manyOf(itemSchema), candidates: manyOf(candidateSchema) });
export type PhysicalRecoveryOwnList = z.infer<typeof ownListSchema>;

export const incomingSchema = z.object({ items: manyOf(z.object({ ...filed, transfer_id: z.string() })) });
export type IncomingTransfer = z.infer<typeof incomingSchema>['items'][number];

const packageSchema = z.object({
  package_id: z.string(),
  revision: z.number(),
  product_name: maybeText,
  package_label: maybeText,
  required_equipment: manyOf(z.unknown()),
  own_evidence: z.object({ id: z.string(), current: maybeFlag, condition: maybeText }).nullish(),
});
export type RecoveryPackage = z.infer<typeof packageSchema>;

/**
 * The whole map may be absent and so may a single entry, hence the optional chaining at each
 * lookup.
 */
const byPackage = <Value extends z.ZodType>(value: Value) => z.record(z.string(), value.nullish()).nullish();

export const recoveryCaseSchema = z.object({
  case_id: z.string(),
  case_revision: z.number(),
  state: z.string(),
  data: z
    .object({
      release_receipt_id: maybeText,
      plan: byPackage(z.object({ mode: maybeText, external_source_sha256: maybeText })),
      dispositions: byPackage(z.object({ receipt_id: maybeText })),
      external_ack: byPackage(z.unknown()),
      handover: byPackage(z.unknown()),
    })
    .nullish(),
  packages: manyOf(packageSchema),
  financial_reviews: manyOf(z.object({ case_id: z.string(), next_action: maybeText })),
});
export type PhysicalRecoveryCase = z.infer<typeof recoveryCaseSchema>;

/** A case, with the holder's side in it. */
export type HeldCase = { item: PhysicalRecoveryItem; record: PhysicalRecoveryCase };

/** An action is for the case as it was drawn. */
export const isSameReading = (held: HeldCase | null | undefined, drawn: HeldCase): boolean =>
  held?.record.case_id === drawn.record.case_id && held?.record.case_revision === drawn.record.case_revision;

export type RecoveryTarget = { kind: 'ZEMRA' | 'COURIER'; fact: { id: string } };

/**
 * Counted after trimming: " ab " has two characters and fails, "bag" has three and passes.
 */
export const isTold = (text: string): boolean => text.trim().length >= 3;

/**
 * Any one sign is enough: a release receipt, a state such as CLOSED_BY_SUPPORT, or the one closing
 * state that lacks the prefix.
 */
export const isClosed = ({ state, data }: PhysicalRecoveryCase): boolean =>
  Boolean(data?.release_receipt_id) || state.startsWith('CLOSED_') || state === 'REMAINING_PHYSICAL_DUTY_CLOSED';

/**
 * Falls through when the picked case has left the list, then when the target matches nothing, and
 * gives undefined for an empty list.
 */
export function chooseItem(items: PhysicalRecoveryItem[], caseId: string | null, target?: RecoveryTarget | null) {
  const field = target?.kind === 'ZEMRA' ? 'task_id' : 'assignment_id';
  return (
    items.find(({ case_id }) => case_id === caseId) ??
    items.find((item) => target && item[field] === target.fact.id) ??
    items[0]
  );
}

/** The steps that the holder's own photo allows for a package that isn't settled yet. */
export function packageOffers({ item, record: { data } }: HeldCase, { package_id, own_evidence }: RecoveryPackage) {
  const plan = data?.plan?.[package_id];
  const isReceiver = item.party === 'RECEIVER';
  const isProved = own_evidence?.current === true;
  // A photo that is no longer current makes both flags false, and then no step is offered.
  const isPresent = isProved && own_evidence.condition === 'PRESENT';
  // Any party other than RECEIVER counts as giving, a missing one included, whereas `mayRelease`
  // insists on CUSTODIAN.
  const gives = !isReceiver && isPresent;
  // The steps exclude each other. With a current photo saying MISSING, no task id and a party of
  // CUSTODIAN, `isProved` is true and `isPresent` false, so `incident` alone is offered; with a
  // task id nothing is.
  return {
    handover: gives && Boolean(plan) && plan?.mode !== 'INCIDENT' && plan?.mode !== 'RETURN_EXTERNAL',
    externalAck: gives && plan?.mode === 'RETURN_EXTERNAL',
    accept: isReceiver && isPresent && Boolean(data?.handover?.[package_id]),
    incident: !isReceiver && isProved && !isPresent && !item.task_id,
  };
}

/**
 * The length check is needed because `every` is true for an empty list. A disposition without a
 * receipt id isn't enough here.
 */
export const mayRelease = ({ item, record: { packages, data } }: HeldCase): boolean =>
  !item.task_id &&
  item.party === 'CUSTODIAN' &&
  packages.length > 0 &&
  packages.every(({ package_id }) => data?.dispositions?.[package_id]?.receipt_id);

/**
 * `damage` starts at the value that passes and the other checks at one that fails, so an untouched
 * form can't be accepted.
 */
export const NO_INSPECTION = {
  count: false,
  label: false,
  safe: false,
  damage: false,
  equipment: false,
  observation: '',
};

export function passesInspection({
  count,
  label,
  safe,
  damage,
  equipment,
  observation,
}: typeof NO_INSPECTION): boolean {
  // Trimmed like the observation that is sent, so spaces alone fail; 500 characters pass and 501
  // don't.
  const { length } = observation.trim();
  return count && label && safe && equipment && !damage && length >= 1 && length <= 500;
}

export type CaseAction = 'evidence' | 'handover' | 'external-ack' | 'accept' | 'report-incident' | 'release';

/** The two kinds of case name the same things differently. */
export function caseRequest({ item, record }: HeldCase, action: CaseAction, reason: string, one?: RecoveryPackage) {
  const base = { reason, package_id: one?.package_id };
  // A case without a task sends the word unchanged, with its revision as `case_revision`. With a
  // task, "handover" becomes "hand-over", the same number goes out as `expected_case_revision`,
  // and the package's revision is added. For a release `one` is undefined, and so are the package
  // fields.
  if (!item.task_id) return { word: action, body: { ...base, case_revision: record.case_revision } };
  return {
    word: action === 'handover' ? 'hand-over' : action,
    body: { ...base, expected_case_revision: record.case_revision, package_revision: one?.revision },
  };
}
