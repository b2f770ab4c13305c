import type {
  TrustedDriverRelationship,
  TrustedDriverRelationshipList,
} from '../../core_api/endpoints/trusted_driver_api';
import { serverRecord } from '../../core_api/reply';
import type { PassengerTextKey } from '../../localisation/text_keys';

const isUsable = ({ slot_occupying, status }: TrustedDriverRelationship) =>
  slot_occupying === true && ['active', 'suspended_safety'].includes(status.trim().toLowerCase());

function usableRelationships(
  list: TrustedDriverRelationshipList | null | undefined,
): TrustedDriverRelationship[] | null {
  return list && !list.locked && list.items ? list.items.filter(isUsable) : null;
}

/** Null when it can't be told, which isn't the same as none. */
export const trustedDriverRelationshipCount = (list: TrustedDriverRelationshipList | null | undefined): number | null =>
  usableRelationships(list)?.length ?? null;

export function findCurrentTrustedDriverRelationship(
  list: TrustedDriverRelationshipList | null | undefined,
  driverId: string | null | undefined,
): TrustedDriverRelationship | null {
  const id = driverId?.trim();
  return (id && usableRelationships(list)?.find(({ driver_id }) => driver_id.trim() === id)) || null;
}

/** Keeps the order on screen while prices and arrival times change; drivers new to the list follow. */
export function stabilizeTrustedDriverOptions<T extends { relationship_id: string }>(
  previous: readonly { relationship_id: string }[],
  next: readonly T[],
): T[] {
  const places = new Map(previous.map(({ relationship_id }, place) => [relationship_id, place]));
  const placeOf = ({ relationship_id }: T) => places.get(relationship_id) ?? places.size;
  return [...next].sort(
    (a, b) =>
      placeOf(a) - placeOf(b) ||
      (places.has(a.relationship_id) ? 0 : a.relationship_id.localeCompare(b.relationship_id)),
  );
}

export function trustedDriverErrorCode(failure: unknown): string {
  const thrown = failure as { response?: { data?: unknown }; message?: unknown } | null | undefined;
  const reply = serverRecord.safeParse(thrown?.response?.data).data;
  const detail = serverRecord.safeParse(reply?.detail).data;
  const candidates = [reply?.error_code, detail?.error_code, detail?.code, reply?.detail, thrown?.message];
  const code = candidates.find((value) => typeof value === 'string' && value.trim() !== '');
  return String(code ?? 'trusted_driver_temporarily_unavailable')
    .trim()
    .toLowerCase();
}

/** The first that fits counts. */
const ERROR_TEXTS: [pattern: RegExp, key: PassengerTextKey][] = [
  [/verification/, 'trusted_driver.locked_verification'],
  [/^payment_snapshot_unavailable$/, 'trusted_driver.error.payment_snapshot_unavailable'],
  [/context|location_proof/, 'trusted_driver.error.context_changed'],
  [/revision|stale|expired/, 'trusted_driver.error.refresh_required'],
  [/unavailable|not_selectable/, 'trusted_driver.personal_offers_unavailable'],
];

export function trustedDriverErrorTranslationKey(code: string): PassengerTextKey {
  const word = code.trim().toLowerCase();
  return ERROR_TEXTS.find(([pattern]) => pattern.test(word))?.[1] ?? 'trusted_driver.error.try_again';
}
