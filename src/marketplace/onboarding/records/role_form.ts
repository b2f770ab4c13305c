/*
 * Turns a server application into an editable form and the form back into the body of a save.
 * roleFormOf fills the form, toggleId changes its lists within a limit, currentApplication finds
 * the application that the form's role, country and city point to, and roleDraft builds what is
 * sent. Facts stay text while they are edited; the vehicle is checked only when a courier's draft
 * is built.
 */
import { z } from 'zod';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { serviceCountryAvailable } from '../../discovery/places/service_countries';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { codeText } from '../../ui_kit/format/status_text';
import type { PersonOnboarding, RoleApplication } from './person_onboarding';

export const MOST_MARKETS = 10;
export const MOST_CATEGORIES = 50;
export const USE_BASES = ['OWNED', 'RENTED', 'AUTHORIZED_USE'] as const;
export const VEHICLE_CAPABILITIES = [
  'CLEAN_DRY',
  'FOOD_SAFE',
  'FRAGILE',
  'THERMAL',
  'CHILLED',
  'FROZEN',
  'BULKY',
  'HEAVY',
  'TROLLEY',
] as const;
export const VEHICLE_INVALID = 'ONBOARDING_VEHICLE_FACT_INVALID';
const FIRST_CAR_YEAR = 1886;

/**
 * Numbers become text because the form edits text: a year saved as 2020 comes back as '2020'.
 */
const text = z.union([z.string(), z.number().transform(String)]).catch('');
const flag = z.boolean().catch(false);
/**
 * The function makes a new array for each failed value, so two forms don't share one list.
 */
const codes = z.array(z.string()).catch(() => []);

/** What the server's vehicle lacks is blank; what it has besides goes back with the next save. */
const vehicleSchema = z.looseObject({
  make: text,
  model: text,
  year: text,
  color: text,
  plate_original: text,
  plate_normalized: text,
  plate_country_code: text,
  registration_number: text,
  use_basis: z.enum(USE_BASES).catch('OWNED'),
  legal_owner_name: text,
  use_right_reference: text,
  catalogue_match: z.string().catch('MANUAL_REVIEW'),
  clean_dry: flag,
  food_safe: flag,
  capabilities: codes,
  load_capacity_kg: text,
  capability_valid_until: text,
});

const roleFormSchema = z.object({
  country_code: text,
  city_id: text,
  market_ids: codes,
  category_ids: codes,
  legal_capacity_declared: flag,
  handling_notes: text,
  vehicle: z.preprocess(fieldsOf, vehicleSchema),
  license_number: text,
  license_country: text,
  license_expiry: text,
});

export type RoleForm = z.output<typeof roleFormSchema>;

export type Vehicle = RoleForm['vehicle'];

export const blankRole = (country = ''): RoleForm =>
  roleFormSchema.parse({ country_code: country, license_country: country, vehicle: {} });

/**
 * The person's application for the role, else a blank form in their own country if one can work there. Of several, the
 * one in `shownCity` comes before the first.
 */
export function roleFormOf(
  projection: PersonOnboarding | null,
  role: string | null,
  ownCountry?: string,
  shownCity?: string,
): RoleForm {
  // Without a projection there is nothing to search, and the form starts blank.
  const own = projection?.applications.filter(({ role_kind }) => role_kind === role) ?? [];
  const application = own.find(({ city_id }) => city_id === shownCity) ?? own[0];
  if (!application) return blankRole(serviceCountryAvailable(ownCountry) ? ownCountry : '');
  const { data, country_code, city_id } = application;
  // Later spreads win: the saved data covers the blanks, and the application's own country and
  // city cover whatever the data says of them. A null city is read as an empty text.
  return roleFormSchema.parse({ ...blankRole(), ...fieldsOf(data), country_code, city_id });
}

/** A role is applied for in each city apart. */
export const currentApplication = ({
  projection,
  role,
  roleForm,
}: {
  projection: PersonOnboarding | null;
  role: string | null;
  roleForm: RoleForm;
}): RoleApplication | undefined =>
  projection?.applications.find(
    ({ role_kind, country_code, city_id }) =>
      role_kind === role && country_code === roleForm.country_code && city_id === roleForm.city_id,
  );

/** One that doesn't exist yet is a draft. */
export const isEditable = (application: RoleApplication | undefined): boolean =>
  ['DRAFT', 'REJECTED'].includes(application?.state ?? 'DRAFT');

/**
 * The effective state is shown when there is one, though isEditable goes by the plain state.
 */
export const applicationState = (application: RoleApplication | undefined, t: Translate): string =>
  application ? codeText(t, 'och.state.', application.effective_state || application.state) : t('och.notSubmitted');

export function toggleId(ids: string[], id: string, most: number): string[] {
  // Removal is tried before the limit, so a full list can still shrink. At the limit a new id
  // returns the same array.
  if (ids.includes(id)) return ids.filter((other) => other !== id);
  return ids.length < most ? [...ids, id] : ids;
}

function vehicleFacts(vehicle: Vehicle, thisYear: number) {
  const year = Number(vehicle.year);
  const capacity = Number(vehicle.load_capacity_kg);
  const isYear = Number.isInteger(year) && year >= FIRST_CAR_YEAR && year <= thisYear + 1;
  // Number turns an empty text into 0 and 'ten' into NaN, so both are refused. In 2026 the years
  // 1886 to 2027 pass. The capacity is only tested here and goes out as typed, so '12.5' stays
  // text.
  if (!isYear || !Number.isFinite(capacity) || capacity <= 0) throw new Error(VEHICLE_INVALID);
  return { ...vehicle, year, plate_country_code: vehicle.plate_country_code.toUpperCase() };
}

/** The body of a save. Only a courier's tells of a vehicle and a licence. */
export function roleDraft(role: string, form: RoleForm, expectedRevision: number, reason: string, thisYear: number) {
  // The vehicle and licence fields are taken out first, or spreading the rest would send them for
  // other roles too. Spreading false adds nothing, and vehicleFacts isn't even called unless the
  // role is COURIER, so a blank vehicle doesn't stop anyone else's save.
  const { vehicle, license_number, license_country, license_expiry, ...common } = form;
  return {
    expected_revision: expectedRevision,
    role_kind: role,
    ...common,
    reason,
    ...(role === 'COURIER' && {
      vehicle: vehicleFacts(vehicle, thisYear),
      license_number,
      license_country,
      license_expiry,
    }),
  };
}
