/*
 * Builds the editable fields of the six field steps from a partner record, and works out what a
 * change to them results in. onboardingDefaults lays the saved draft over starting values; the
 * other functions read or derive one step's fields. None of them alters its arguments, so a result
 * can go into a store without disturbing the earlier state.
 */
import type { BusinessMembership, TradingPoint } from '../business_records';
import type { VenueRecord } from '../point_page/venue_record';
import type { FieldStep, PartnerOnboardingRecord, StepFields } from './partner_record';

export type EditSet = Record<FieldStep, StepFields>;

/**
 * The draft is spread after the defaults, so a saved key wins even when its value is null, while a
 * step without a draft keeps the defaults.
 */
export function onboardingDefaults(
  { draft, prefill }: Pick<PartnerOnboardingRecord, 'draft' | 'prefill'>,
  point: TradingPoint,
  venue: VenueRecord | null,
): EditSet {
  return {
    BUSINESS: {
      display_name: prefill?.display_name ?? '',
      responsible_user_ids: prefill?.responsible_user_id ? [prefill.responsible_user_id] : [],
      ...draft.BUSINESS,
    },
    VENUE: { directory_revision: venue?.revision, ...draft.VENUE },
    PICKUP_HOURS: {
      trading_point_id: point.id,
      pickup_point_ids: point.pickup ? [point.pickup.id] : [],
      use_venue_hours: true,
      ...draft.PICKUP_HOURS,
    },
    STAFF: { membership_ids: [], internal_responsibilities: {}, ...draft.STAFF },
    PAYMENT: { ...draft.PAYMENT },
    FULFILLMENT: { ...draft.FULFILLMENT },
  };
}

/** The governed fields travel as one value, so it must hold what a colleague has added meanwhile. */
export function rebasedChanges(changed: StepFields, saved: StepFields): StepFields {
  if (!changed.governed_fields) return changed;
  // With tax_number 123 changed here and trade_licence P-7 saved by a colleague, both are sent;
  // for a key present in both, the change made here wins.
  return { ...changed, governed_fields: { ...saved.governed_fields, ...changed.governed_fields } };
}

/**
 * Taking the item out first keeps a second switch-on from adding it twice: A, B with A switched on
 * gives B, A.
 */
export function switched(list: readonly string[] | null | undefined, item: string, isOn: boolean): string[] {
  const others = (list ?? []).filter((one) => one !== item);
  return isOn ? [...others, item] : others;
}

export const evidenceField = (step: FieldStep) => (step === 'BUSINESS' ? 'document_ids' : 'location_document_ids');

export const RESPONSIBILITIES = ['PICKING', 'PREPARATION', 'HANDOFF'];

export const responsibilitiesOf = (fields: StepFields, membership: string): string[] =>
  fields.internal_responsibilities?.[membership] ?? RESPONSIBILITIES;

export const isEligibleEmployee = (member: BusinessMembership, point: TradingPoint): boolean =>
  member.status === 'ACTIVE' &&
  member.permissions.includes('fulfillment_manage') &&
  (!member.trading_point_id || member.trading_point_id === point.id);

/**
 * Switching off also drops the member's responsibilities. Switching on adds no entry, because
 * responsibilitiesOf reads a missing one as all three.
 */
export function authorization(fields: StepFields, membership: string, isOn: boolean): StepFields {
  const { [membership]: _, ...others } = fields.internal_responsibilities ?? {};
  return {
    membership_ids: switched(fields.membership_ids, membership, isOn),
    internal_responsibilities: isOn ? { ...fields.internal_responsibilities } : others,
  };
}
