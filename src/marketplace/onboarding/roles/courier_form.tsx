/*
 * Edits the courier's part of the role form: the vehicle and the driving licence. The inputs are
 * built as five groups, and the look decides only how the groups are arranged, so a field added to
 * a group appears in each look. The form keeps no state: values come from state.roleForm, and
 * edits go back through page.editRole. Vehicle edits first pass through `set`, because the vehicle
 * is an object nested in the role form.
 */
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { withDecimalPoint } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import { CountryPicker } from '../choosers/country_picker';
import { toggleId, USE_BASES, VEHICLE_CAPABILITIES, type Vehicle } from '../records/role_form';
import { PersonFold } from './person_fold';
import type { PersonProps } from './person_look';
import { workPersonDocumentText } from './work_person_copy';

/** The vehicle's field and the key of its title. */
const NAMING_FIELDS = [
  ['make', 'make'],
  ['model', 'model'],
  ['year', 'year'],
  ['color', 'color'],
  ['plate_original', 'plate'],
  ['plate_normalized', 'normalizedPlate'],
  ['registration_number', 'registration'],
  ['legal_owner_name', 'legalOwner'],
  ['use_right_reference', 'useReference'],
] as const;

/**
 * RolePanel draws this only for the COURIER role, and its own look is passed on here.
 */
export function CourierForm({ view: { page, state, t, language }, look }: PersonProps) {
  const { vehicle, license_number, license_country, license_expiry } = state.roleForm;
  // The patch carries a whole vehicle, so the fields that aren't edited have to be copied into it.
  // They are read from page.get() and not from the rendered `vehicle`, so an edit builds on what
  // the page holds at that moment. With { make: 'A' } in the page, set({ model: 'B' }) sends both.
  const set = (fields: Partial<Vehicle>) => page.editRole({ vehicle: { ...page.get().roleForm.vehicle, ...fields } });
  // The props that both country pickers share.
  const countries = { countries: state.countries, t, language };

  // `name` is the vehicle's field and `key` the end of the title's key: plate_original is titled
  // by och.plate. A new pair in NAMING_FIELDS is enough for one more text field. Only the year
  // asks for number input.
  const naming = (
    <>
      <Notice text={t('och.manualVehicle')} />
      {NAMING_FIELDS.map(([name, key]) => (
        <Field
          key={name}
          title={t(`och.${key}`)}
          number={name === 'year'}
          value={vehicle[name]}
          onChange={(text) => set({ [name]: text })}
        />
      ))}
    </>
  );
  // The capacity goes through withDecimalPoint before it is stored, while the expiry is stored as
  // it was typed.
  const capacity = (
    <>
      <Field
        title={t('och.capacity')}
        number
        value={vehicle.load_capacity_kg}
        onChange={(text) => set({ load_capacity_kg: withDecimalPoint(text) })}
      />
      <Field
        title={t('och.capabilityExpiry')}
        value={vehicle.capability_valid_until}
        onChange={(capability_valid_until) => set({ capability_valid_until })}
      />
    </>
  );
  // The buttons act as one choice: use_basis holds a single code, so a press replaces the former
  // one, and there is no press that clears it.
  const ownership = (
    <>
      <CountryPicker
        {...countries}
        title={t('och.plateCountry')}
        value={vehicle.plate_country_code}
        onChange={(plate_country_code) => set({ plate_country_code })}
      />
      <Card title={t('och.useBasis')}>
        {USE_BASES.map((use_basis) => (
          <Button
            key={use_basis}
            title={t(`och.${use_basis}`)}
            checked={use_basis === vehicle.use_basis}
            onPress={() => set({ use_basis })}
          />
        ))}
      </Card>
    </>
  );
  // The two upper toggles store their new boolean. A capability is a code in a list instead, so
  // its toggle ignores the boolean and lets toggleId work out the next list from the present one
  // and the code.
  const equipment = (
    <>
      <Toggle title={t('och.clean')} value={vehicle.clean_dry} onChange={(clean_dry) => set({ clean_dry })} />
      <Toggle title={t('och.foodSafe')} value={vehicle.food_safe} onChange={(food_safe) => set({ food_safe })} />
      {VEHICLE_CAPABILITIES.map((code) => (
        <Toggle
          key={code}
          title={t(`och.capability.${code}`)}
          value={vehicle.capabilities.includes(code)}
          onChange={() => set({ capabilities: toggleId(vehicle.capabilities, code, VEHICLE_CAPABILITIES.length) })}
        />
      ))}
    </>
  );
  // These three fields lie beside the vehicle in the role form, not inside it, so a patch of one
  // field is enough and `set` isn't used.
  const licence = (
    <>
      <Field
        title={t('och.license')}
        value={license_number}
        onChange={(text) => page.editRole({ license_number: text })}
      />
      <CountryPicker
        {...countries}
        title={t('och.licenseCountry')}
        value={license_country}
        onChange={(code) => page.editRole({ license_country: code })}
      />
      <Field
        title={t('och.licenseExpiry')}
        value={license_expiry}
        onChange={(text) => page.editRole({ license_expiry: text })}
      />
    </>
  );

  // The business and the plain look show all groups open, one under another.
  if (look !== 'work') {
    return (
      <>
        {naming}
        {capacity}
        {ownership}
        {equipment}
        {licence}
      </>
    );
  }
  // The work look puts the same five groups into three folds: naming with ownership, the licence
  // alone, equipment with capacity. The first fold's summary is made of the typed make and model,
  // so the vehicle can be recognised while the fold is closed.
  return (
    <>
      <PersonFold
        icon="truck"
        title={workPersonDocumentText(language, 'vehicle')}
        summary={dotted(vehicle.make, vehicle.model)}
      >
        {naming}
        {ownership}
      </PersonFold>
      <PersonFold
        icon="file-text"
        title={workPersonDocumentText(language, 'licence')}
        summary={workPersonDocumentText(language, 'licenceHint')}
      >
        {licence}
      </PersonFold>
      <PersonFold
        icon="camera"
        title={workPersonDocumentText(language, 'cargo')}
        summary={workPersonDocumentText(language, 'cargoHint')}
      >
        {equipment}
        {capacity}
      </PersonFold>
    </>
  );
}
