import { z } from 'zod';
import { instantOf } from '../../../localisation/dates';
import { LONGEST_TIMER_MS } from '../../../toolkit/back_off';
import { businessDateChange, businessDateReady } from '../../ui_kit/format/business_dates';
import { blockerCodes, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { draftRecord, evidenceList } from '../drafts/draft_families';

const currentLocation = z.object({
  point_label: maybeText,
  state: z.string(),
  valid_until: maybeText,
  blockers: blockerCodes,
  eligible: maybeFlag,
  next_validity_boundary: maybeText,
  server_time: maybeText,
  placement_revision: z.number().nullish(),
});
export type CurrentLocation = z.infer<typeof currentLocation>;

export const participationRow = z.object({ id: z.string(), commercial_subject_point_id: z.string() });

export const participationRecord = draftRecord.extend({
  commercial_subject_point_id: z.string(),
  placement_kind: z.enum(['FIXED', 'MOVABLE']),
  data: z.object({ point_id: z.string(), valid_from: maybeText, valid_until: maybeText, evidence: evidenceList }),
  current_location: currentLocation.nullish(),
});
export type Participation = z.infer<typeof participationRecord>;

const PASSED_BOUNDARY_MS = 30_000;

/** When the location's validity changes next, by the server's clock alone. */
export function resyncDelay(boundary: string | null | undefined, serverTime: string | null | undefined): number | null {
  const delay = instantOf(boundary) - instantOf(serverTime);
  if (Number.isNaN(delay)) return null;
  return delay > 0 ? Math.min(delay, LONGEST_TIMER_MS) : PASSED_BOUNDARY_MS;
}

export const staleLocation = (location: CurrentLocation): CurrentLocation => ({
  ...location,
  eligible: false,
  state: 'STALE',
  blockers: ['CURRENT_LOCATION_RESYNC_REQUIRED'],
  next_validity_boundary: null,
});

/**
 * The window as the server takes it, or null while it is incomplete. With `typedLocally` a field that still has the
 * focus holds the zone's wall time: on Android a tap on Save doesn't end its entry.
 */
export function validityWindow(from: string, until: string, zone: string | null | undefined, typedLocally: boolean) {
  const instant = (text: string) => (typedLocally ? businessDateChange(text, false, zone) : text);
  const [valid_from, valid_until] = [instant(from), instant(until)];
  const isReady = businessDateReady(valid_from) && businessDateReady(valid_until);
  return zone && isReady ? { valid_from, valid_until, operating_timezone: zone } : null;
}

export type ValidityWindow = NonNullable<ReturnType<typeof validityWindow>>;
