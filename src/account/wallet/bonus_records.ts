/*
 * Describes the server's Bonus replies as schemas and derives the record types from them. The
 * helpers at the top make the schemas lenient: a damaged flag or part becomes null and a damaged
 * list entry is dropped, so the rest of the reply stays usable. Code that takes these records must
 * therefore expect gaps in nearly any place.
 */
import { z } from 'zod';
import { serverFigure, serverText } from '../../core_api/reply';

/**
 * Accepts real booleans only: the text "true" becomes null and so doesn't count as a yes.
 */
const flag = z.boolean().nullish().catch(null);
/**
 * A part that isn't an object, or has a field that its schema refuses, becomes null as a whole. A
 * part left out stays undefined, so readers should treat both alike.
 */
const part = <Shape extends z.ZodRawShape>(shape: Shape) => z.object(shape).nullish().catch(null);

/** One damaged entry doesn't take the others with it. */
const entries = <T>(entry: z.ZodType<T>) =>
  z
    .array(z.unknown())
    .catch([])
    .transform((list) => list.flatMap((item) => entry.safeParse(item).data ?? []));

/**
 * Used through the list helper: of three items of which the second can't be parsed, the first and
 * third remain. Something that isn't a list reads as an empty one.
 */
const historyEntry = z.object({
  id: serverText,
  ride_id: serverText,
  status: serverText,
  operation_type: serverText,
  display_label: serverText,
  amount: serverFigure,
  created_at: serverText,
  ledger_journal_id: serverText,
});

/**
 * The reply itself has to be an object, or parsing fails. Leniency begins one level down, with its
 * parts and its list.
 */
export const bonusWalletReply = z.object({
  wallet: part({ balance: serverFigure, usable_bonus_amount: serverFigure, locked_held_amount: serverFigure }),
  local_valuation: part({ local_currency_per_bonus: serverFigure, currency_code: serverText, status: serverText }),
  latest_history_items: entries(historyEntry),
  referral_share_policy: part({ message_template: serverText, brand_name: serverText }),
  active_ride_hold: part({ exists: flag, status: serverText, held_amount: serverFigure, ride_id: serverText }),
});

export const bonusReferralReply = z.object({
  referral_code: serverText,
  accepted_referral: part({ referrer_passenger_id: serverText, locked: flag }),
  reward_policy: part({ referrer_reward_amount_bonus: serverFigure, referred_reward_amount_bonus: serverFigure }),
});

/**
 * The id is turned into text, so a numeric 12 from the server equals the "12" that a read mark is
 * sent for.
 */
const notification = z.object({
  id: z.coerce.string(),
  title: serverText,
  event_type: serverText,
  amount_bonus: serverFigure,
  body: serverText,
  created_at: serverText,
  read_at: serverText,
});

/**
 * A count sent as the text "3" becomes 3, and one that isn't a number becomes 0.
 */
export const bonusNotificationPage = z.object({
  items: entries(notification),
  unread_count: z.coerce.number().catch(0),
  durable_read_state: z.coerce.boolean().catch(false),
});

const campaign = z.object({
  id: z.coerce.string(),
  title: serverText,
  campaign_key: serverText,
  description: serverText,
  reward_amount_bonus: serverFigure,
  reward_amount_within_safety_cap: flag,
  status: serverText,
  passenger_claim: part({ status: serverText }),
  disabled_reason: serverText,
  claimable: flag,
});

export const bonusCampaignList = z.object({ items: entries(campaign) });
/**
 * Any text passes as a key here. Whether the app has words for it is settled later, when the
 * benefits are chosen for display.
 */
export const bonusBenefitsReply = z.object({ message_keys: entries(z.string()) });
/**
 * Made as a part, so parsing doesn't throw on an odd reply but gives null. A write that went
 * through isn't turned into a failure by the form of its answer.
 */
export const referralAcceptReply = part({ status: serverText, accepted: flag });
export const readMarkReply = part({ item: part({ read_at: serverText }) });

/**
 * The types follow from the schemas, so a field is added or changed there and not here.
 */
export type BonusHistoryEntry = z.infer<typeof historyEntry>;
export type BonusWalletReply = z.infer<typeof bonusWalletReply>;
export type BonusReferralReply = z.infer<typeof bonusReferralReply>;
export type BonusNotificationPage = z.infer<typeof bonusNotificationPage>;
export type BonusCampaign = z.infer<typeof campaign>;
export type BonusCampaignList = z.infer<typeof bonusCampaignList>;
export type BonusBenefitsReply = z.infer<typeof bonusBenefitsReply>;
