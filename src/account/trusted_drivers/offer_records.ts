/*
 * Reads offers and options out of server replies of unknown shape, and tells whether an offer is
 * pending and how many seconds it has left. An offer that can't be parsed becomes null.
 */
import { z } from 'zod';
import { serverRecord, serverTextOrEmpty } from '../../core_api/reply';
import { readMoment } from '../../localisation/dates';
import { listOf } from '../../toolkit/lenient_values';

const record = serverRecord.nullish().catch(null);
const asSent = z.unknown().optional();

const offer = z.object({ id: serverTextOrEmpty, status: serverTextOrEmpty, expires_at: asSent });
export type TrustedDriverOffer = z.infer<typeof offer>;

/**
 * Loose, so that fields not named here, such as pickup_route_distance_meters, survive parsing for
 * the card to read. A selectable that isn't a boolean counts as false, so a malformed option can't
 * be asked.
 */
const option = z.looseObject({
  relationship_id: z.string().min(1),
  driver_id: serverTextOrEmpty,
  option_quote_token: serverTextOrEmpty,
  relationship_revision: asSent,
  preference_revision: asSent,
  selectable: z.boolean().catch(false),
  availability: serverTextOrEmpty,
  next_action: z
    .object({
      requested_driver_id: serverTextOrEmpty,
      trusted_relationship_id: serverTextOrEmpty,
      request_epoch: asSent,
    })
    .nullish()
    .catch(null),
  busy_forecast: record,
  pricing: record,
  profile: record,
});
export type TrustedDriverOption = z.infer<typeof option>;

export const readOffer = (value: unknown): TrustedDriverOffer | null => offer.safeParse(value).data ?? null;

/** An option without its relationship can't be asked for, and is left out. */
export const readOptions = (value: unknown): TrustedDriverOption[] =>
  listOf(value).flatMap((item) => option.safeParse(item).data ?? []);

export const isOfferPending = (held: TrustedDriverOffer | null): boolean =>
  held?.status === 'sent' || held?.status === 'accepted_pending_commit';

/**
 * Rounded up and never below 0: 1,200 ms left give 2, and a moment already past gives 0. An expiry
 * that can't be read gives null.
 */
export function secondsLeft(held: TrustedDriverOffer | null, nowMs: number): number | null {
  const expires = readMoment(held?.expires_at);
  return expires && Math.max(0, Math.ceil((expires.getTime() - nowMs) / 1000));
}
