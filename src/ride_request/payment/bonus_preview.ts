/*
 * Reads the server's split of a fare between Bonus and other money, and ties a ride request to the
 * split that the passenger agreed to. A parsed preview is condensed into a signature, and the
 * signatures of the consented and the current preview are compared. Only when they are equal does
 * the request get its Bonus fields.
 */
import { z } from 'zod';
import { trimmed } from '../../toolkit/lenient_values';

import type { BonusSplitPreview } from '../records';

/**
 * Takes a number or text, and also null or nothing; another type, such as an object, fails the
 * whole parse.
 */
const figure = z.union([z.number(), z.string()]).nullish();
const word = z.string().nullish();
const flag = z.boolean().nullish();

/** Money and consent hang on every field, so one that can't be read makes the whole preview unusable. */
const splitPreview = z.looseObject({
  can_use_bonus: flag,
  passenger_bonus_balance: figure,
  passenger_rating: figure,
  country: word,
  total_ride_fare: figure,
  requested_bonus_portion: figure,
  allowed_bonus_portion: figure,
  cash_card_portion: figure,
  driver_bonus_credit: figure,
  platform_bonus_fee: figure,
  passenger_bonus_debit: figure,
  rating_cap_percent: figure,
  composition_revision: figure,
  bonus_valuation_snapshot_hash: word,
  policy_version_id: figure,
  source_currency: word,
  bonus_per_local_currency: figure,
  minimum_fare_bonus_forbidden: flag,
  pre_ride_session_id: word,
  pre_ride_route_revision: figure,
  pre_ride_route_hash: word,
});

export const readBonusSplitPreview = (reply: unknown): BonusSplitPreview | null =>
  splitPreview.safeParse(reply).data ?? null;

/**
 * The order is part of the signature. Balance, rating and the pre-ride members are left out, so a
 * change in those alone asks for no new consent.
 */
const CONSENT_MEMBERS = [
  'country',
  'total_ride_fare',
  'requested_bonus_portion',
  'allowed_bonus_portion',
  'cash_card_portion',
  'driver_bonus_credit',
  'platform_bonus_fee',
  'passenger_bonus_debit',
  'rating_cap_percent',
  'composition_revision',
  'bonus_valuation_snapshot_hash',
  'policy_version_id',
  'source_currency',
  'bonus_per_local_currency',
  'minimum_fare_bonus_forbidden',
] as const;

/** Everything that a passenger agrees to with a split; null when there is nothing to agree to. */
export function bonusConsentSignature(preview: BonusSplitPreview | null | undefined): string | null {
  if (preview?.can_use_bonus !== true) return null;
  // Both values are sent with the ride, so a split that lacks either can't be agreed to.
  if (!trimmed(preview.composition_revision) || !trimmed(preview.bonus_valuation_snapshot_hash)) return null;
  const values = CONSENT_MEMBERS.map((member) => {
    // A member missing from one preview and null in the other is no change. Flags stay booleans,
    // so false still differs from null.
    const value = preview[member] ?? null;
    return [member, value === null || typeof value === 'boolean' ? value : trimmed(value)];
  });
  return JSON.stringify(values);
}

/** What a ride request says about Bonus. */
export type BonusRideCreateFields = {
  use_bonus: true;
  requested_bonus_portion: string;
  bonus_composition_revision: string;
  bonus_valuation_snapshot_hash: string;
  bonus_explicit_reconsent: true;
};

export type BonusRideCreateConsent =
  | { status: 'not_requested' | 'reconsent_required'; fields: Record<string, never> }
  | { status: 'ready'; fields: BonusRideCreateFields };

/** Whether the split that the server would apply now is the one that the passenger saw. */
export function resolveBonusRideCreateConsent(request: {
  bonusRequested: boolean;
  consentedPreview: BonusSplitPreview | null;
  currentPreview: BonusSplitPreview | null;
  requestedBonusPortion: string | number;
}): BonusRideCreateConsent {
  const { bonusRequested, consentedPreview, currentPreview, requestedBonusPortion } = request;
  if (!bonusRequested) return { status: 'not_requested', fields: {} };
  const signature = bonusConsentSignature(currentPreview);
  // Two unusable previews would both give null and so seem equal; null is therefore refused by
  // itself.
  if (!currentPreview || signature === null || signature !== bonusConsentSignature(consentedPreview)) {
    return { status: 'reconsent_required', fields: {} };
  }
  return {
    status: 'ready',
    fields: {
      use_bonus: true,
      requested_bonus_portion: String(requestedBonusPortion),
      bonus_composition_revision: trimmed(currentPreview.composition_revision),
      bonus_valuation_snapshot_hash: trimmed(currentPreview.bonus_valuation_snapshot_hash),
      bonus_explicit_reconsent: true,
    },
  };
}

const RECONSENT_CODES = ['bonus_composition_reconsent_required', 'bonus_valuation_reconsent_required'];

/**
 * Case and outer spaces don't matter: " BONUS_VALUATION_RECONSENT_REQUIRED " counts too.
 */
export const isBonusReconsentErrorCode = (code: unknown): boolean =>
  typeof code === 'string' && RECONSENT_CODES.includes(code.trim().toLowerCase());
