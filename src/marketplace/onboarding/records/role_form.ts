import { z } from 'zod';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { serviceCountryAvailable } from '../../discovery/places/service_countries';
import type { PersonOnboarding, RoleApplication } from './person_onboarding';

const text = z.union([z.string(), z.number().transform(String)]).catch('');
const flag = z.boolean().catch(false);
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
  use_basis: z.enum(['OWNED', 'RENTED', 'AUTHORIZED_USE']).catch('OWNED'),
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

export const blankRole = (country = ''): RoleForm =>
  roleFormSchema.parse({ country_code: country, license_country: country, vehicle: {} });

/** The person's first application for the role, else a blank form in their own country if one can work there. */
export function roleFormOf(projection: PersonOnboarding | null, role: string | null, ownCountry?: string): RoleForm {
  const application = projection?.applications.find(({ role_kind }) => role_kind === role);
  if (!application) return blankRole(serviceCountryAvailable(ownCountry) ? ownCountry : '');
  const { data, country_code, city_id } = application;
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
