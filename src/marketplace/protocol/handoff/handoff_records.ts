/*
 * Defines the shape of the pair and handoff replies and the small rules derived from them. The
 * schemas check what readMeeting receives; the functions then tell which packages can be chosen,
 * whether money is still owed and which revisions a choice stands for. They are pure and keep no
 * state.
 */
import { z } from 'zod';
import { manyOf, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { purposeChallengeSchema } from '../codes/purpose_code';

/**
 * The order counts: goodsBinding lists the cards in it, and its result is compared as a string.
 */
export const PARTICIPANTS = ['COURIER', 'ZEMRA'] as const;
export type HandoffParticipant = (typeof PARTICIPANTS)[number];

/**
 * Applied after the filter in offeredPackages: of 130 packages with 120 inspected, the first 100
 * are offered.
 */
const MOST_PACKAGES = 100;

/**
 * A card may be missing altogether, so readers of cards need a fallback.
 */
const cardSchema = z
  .object({ user_id: maybeText, portrait_revision: z.number().nullish(), display_name: maybeText })
  .nullish();

export const pairSchema = z.object({
  assignment_id: z.string(),
  zemra_task_id: z.string(),
  participant: z.string(),
  binding_key: maybeText,
  assignment_generation: z.number(),
  zemra_assignment_generation: z.number(),
  cards: z.object({ COURIER: cardSchema, ZEMRA: cardSchema }),
  visually_confirmed_by: manyOf(z.string()),
  pair_verified: maybeFlag,
  challenge: purposeChallengeSchema.nullish(),
});
export type ProtocolPair = z.infer<typeof pairSchema>;

export const goodsChallengeSchema = z.object({ challenge: purposeChallengeSchema.nullish() });

export const handoffStateSchema = z.object({
  command_binding: z.record(z.string(), z.unknown()).nullish(),
  attempt: z.object({ attempt_id: z.string(), revision: z.number() }).nullish(),
  settlement: z.object({ components: z.object({ total: maybeText, currency: maybeText }).nullish() }).nullish(),
  protocol: z
    .object({ money_receiver_claims: manyOf(z.unknown()), money_challenge: purposeChallengeSchema.nullish() })
    .nullish(),
  money_required: maybeFlag,
  money_receipt_current: maybeFlag,
  package_revisions: z.record(z.string(), z.number()).nullish(),
  package_details: manyOf(z.object({ package_id: z.string(), state: maybeText, label: maybeText })),
});
export type ZemraHandoffState = z.infer<typeof handoffStateSchema>;

/** All that a choice of packages was made on. */
export const goodsBinding = (pair: ProtocolPair, handoff: ZemraHandoffState): string =>
  JSON.stringify([
    pair.binding_key,
    pair.assignment_generation,
    pair.zemra_assignment_generation,
    PARTICIPANTS.map((one) => [pair.cards[one]?.user_id, pair.cards[one]?.portrait_revision]),
    handoff.command_binding,
    handoff.package_revisions,
    handoff.package_details.map(({ package_id, state }) => [package_id, state]),
    handoff.money_required,
    handoff.money_receipt_current,
  ]);

export const offeredPackages = ({ package_details }: ZemraHandoffState) =>
  package_details.filter(({ state }) => state === 'INSPECTED').slice(0, MOST_PACKAGES);

/**
 * A missing requirement means that nothing is owed; a missing receipt flag means that the money
 * hasn't been confirmed.
 */
export const isMoneyOwed = (handoff: ZemraHandoffState): boolean =>
  Boolean(handoff.money_required) && !handoff.money_receipt_current;

/**
 * Entries keep the order of package_revisions, not that of the choice: {p1: 3, p2: 5} with ['p2']
 * gives {p2: 5}. A chosen id without a revision drops out, and without a handoff the result is
 * empty.
 */
export function revisionsOf(handoff: ZemraHandoffState | null, selection: readonly string[]): Record<string, number> {
  return Object.fromEntries(Object.entries(handoff?.package_revisions ?? {}).filter(([id]) => selection.includes(id)));
}
