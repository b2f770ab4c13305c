import { z } from 'zod';
import type { AppLanguage } from '../../../localisation/languages';
import { purposeChallengeSchema, shownSecretSchema } from '../../protocol/codes/purpose_code';
import { quantityNumber, quantityUnit } from '../../ui_kit/format/amounts';
import { blockerCodes, manyOf, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

const scopeSchema = z.object({
  scope_key: maybeText,
  point: z.object({ label: maybeText, instructions: maybeText }),
  packages: manyOf(
    z.object({ line_id: z.string(), product: maybeText, quantity: maybeText, unit: maybeText, label: maybeText }),
  ),
  settlement: z.object({
    components: z.object({
      actual_zemra_goods_reimbursement: maybeText,
      zemra_service_fee: maybeText,
      total: z.string(),
      currency: maybeText,
    }),
  }),
  zemra_card: z.object({ display_name: maybeText }).nullish(),
  buyer_name: maybeText,
});
export type PickupScope = z.infer<typeof scopeSchema>;

const instructionSchema = z.object({ method: maybeText, data: z.object({ public_instructions: maybeText }).nullish() });
const challenge = purposeChallengeSchema.nullish();

export const buyerPickupTaskSchema = z.object({
  actor_user_id: z.string(),
  order_id: z.string(),
  task_id: z.string(),
  role: z.string(),
  state: z.string(),
  pair_verified: maybeFlag,
  terms_accepted: maybeFlag,
  evidence_id: maybeText,
  blockers: blockerCodes,
  challenges: z.object({ pair: challenge, money: challenge, goods: challenge }).nullish(),
  payment: z
    .object({
      attempt_id: z.string(),
      revision: z.number(),
      state: z.string(),
      data: z.object({ instruction: instructionSchema.nullish() }).nullish(),
    })
    .nullish(),
  available_routes: manyOf(
    z.object({ id: z.string(), revision: z.number(), payer_country: maybeText, public_instructions: maybeText }),
  ),
  scope: scopeSchema.nullish(),
});
export type BuyerPickupTask = z.infer<typeof buyerPickupTaskSchema>;

export const pickupShowSchema = z.object({
  actor_user_id: z.string(),
  scope: z.object({ scope_key: z.string() }),
  showing_party_secret: shownSecretSchema,
});

export type CodeKind = 'pair' | 'money' | 'goods';

export const mayReceive = (task: BuyerPickupTask | null): boolean =>
  task?.role === 'BUYER' && task.state === 'READY_FOR_HANDOFF';

export const isTypedAmount = (text: string): boolean => /^[0-9]+([.,][0-9]+)?$/.test(text);

/** One row for each order line, however many packages it fills. */
export function goodsLines({ packages }: PickupScope, language: AppLanguage) {
  const lastOfLine = new Map(packages.map((one) => [one.line_id, one]));
  return [...lastOfLine.values()].map(({ line_id, product, quantity, unit }) => {
    const labels = packages.filter((one) => one.line_id === line_id).map(({ label }) => label);
    const amount = `${quantityNumber(quantity, language)} ${quantityUnit(quantity, unit, language)}`;
    return { id: line_id, title: product ?? '', value: `${amount} · ${labels.join(', ')}` };
  });
}
