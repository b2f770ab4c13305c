/*
 * Puts Bonus data into words: amounts, statuses, reasons, the local value, guest benefits and the
 * referral texts. The functions keep no state and take the translator as an argument where they
 * need it. Codes from the server are normalised before they are looked up, and what the app has no
 * words for is shown readably instead of being hidden. Where a number or name is missing, a fixed
 * text or null takes the place of a half-filled sentence.
 */
import { formatExactDecimalAmount } from '../../localisation/exact_money';
import { fillText } from '../../localisation/fill_text';
import { knownText } from '../../localisation/known_text';
import type { TextKey, TranslateText } from '../../localisation/text_keys';
import { numberOrNull, trimmed } from '../../toolkit/lenient_values';
import type { BonusBenefitsReply, BonusReferralReply, BonusWalletReply } from './bonus_records';

/**
 * An amount that can't be read becomes "0.00 Bonus", so a caller that must tell unread from zero
 * has to check before calling.
 */
export const formatWalletBonus = (amount: unknown): string => `${formatExactDecimalAmount(amount) ?? '0.00'} Bonus`;

export const withBlanks = (code: string): string => code.replaceAll('_', ' ');

/**
 * Brings spellings together: "Already-Claimed" and "already claimed" both become
 * "already_claimed". A run of blanks and hyphens makes a single underscore.
 */
const normalised = (code: unknown): string =>
  trimmed(code)
    .toLowerCase()
    .replace(/[\s-]+/g, '_');

/** The first word that a status contains decides, so a word stands before those that are part of it. */
const STATUS_WORDS = [
  'received',
  'posted',
  'released',
  'captured',
  'held',
  'hold',
  'pending',
  'failed',
  'expired',
  'cancelled',
  'canceled',
  'already_claimed',
  'replayed',
  'source_unavailable',
  'claimable',
  'claimed',
  'blocked',
  'available',
] as const;

export function translateBonusStatus(status: string, t: TranslateText): string {
  const code = normalised(status);
  // "hold_released" contains both "released" and "hold" and is found as "released", which stands
  // earlier in the list. Likewise "source_unavailable" has to come before "available".
  const word = STATUS_WORDS.find((known) => code.includes(known));
  if (!word) return withBlanks(status);
  // Two words borrow the text of another: "hold" is shown as held, and the spelling with one l as
  // cancelled.
  return t(`bonus.status.${word === 'hold' ? 'held' : word === 'canceled' ? 'cancelled' : word}`);
}

export function translateBonusReason(reason: string, t: TranslateText): string {
  const code = normalised(reason);
  // Unlike a status, a reason must match a key as a whole. An unknown one is shown with blanks,
  // and an empty one as a dash.
  return knownText(t, `bonus.reason.${code}`) ?? (withBlanks(code) || '-');
}

export function localValueLine(valuation: BonusWalletReply['local_valuation'], t: TranslateText): string {
  const rate = valuation?.local_currency_per_bonus;
  // The number serves only to test that the rate is above zero. The rate is formatted from its
  // original form, so its digits don't pass through a binary number.
  const value = (numberOrNull(rate) ?? 0) > 0 && formatExactDecimalAmount(rate);
  const currency = trimmed(valuation?.currency_code).toUpperCase();
  return value && currency && valuation?.status !== 'NOT_CALCULABLE'
    ? fillText(t('bonus.localValue'), { value, currency })
    : t('bonus.localValueUnavailable');
}

const GUEST_BENEFIT_KEYS: readonly TextKey[] = [
  'bonus.guestBenefitSignIn',
  'bonus.guestBenefitVerified',
  'bonus.guestBenefitReferral',
  'bonus.guestBenefitCampaign',
  'bonus.guestBenefitUtility',
  'bonus.guestBenefitNoFullFare',
];

export function guestBenefitKeys(benefits: BonusBenefitsReply | null): readonly TextKey[] {
  // The server's keys are matched against the list, so no other text of the app can be shown as a
  // benefit. Their order and any repeats are kept.
  const named = benefits?.message_keys.flatMap((key) => GUEST_BENEFIT_KEYS.find((known) => known === key) ?? []);
  return named?.length ? named : GUEST_BENEFIT_KEYS;
}

export function referralRewardSummary(policy: BonusReferralReply['reward_policy'], t: TranslateText): string | null {
  const { referrer_reward_amount_bonus: referrer, referred_reward_amount_bonus: referred } = policy ?? {};
  // Both rewards must be above zero, since the sentence names both. A missing policy leaves both
  // undefined and ends here too.
  if (![referrer, referred].every((reward) => (numberOrNull(reward) ?? 0) > 0)) return null;
  return fillText(t('bonus.referralRewardSummary'), {
    referrer: formatWalletBonus(referrer),
    referred: formatWalletBonus(referred),
  });
}

/** A template of the server that would leave the code out is not used. */
export function referralInvitation(
  { code, contextBrand }: { code: string; contextBrand: string | null },
  policy: BonusWalletReply['referral_share_policy'],
  t: TranslateText,
): { title: string; message: string } {
  const brand = policy?.brand_name || contextBrand || 'VESK';
  const template = policy?.message_template || t('bonus.shareReferralTemplate');
  return {
    title: brand,
    message: fillText(template.includes('{code}') ? template : t('bonus.shareReferralWithCode'), { code, brand }),
  };
}
