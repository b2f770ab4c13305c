import { View } from 'react-native';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Toggle } from '../../ui_kit/controls/toggle';
import { withDecimalPoint } from '../../ui_kit/format/amounts';
import { changeAddress, removeAddress } from '../page/address_edits';
import { ADDRESS_LABELS, type SavedAddress } from '../records/saved_address';
import { CountryAndCity, FloorField } from './address_controls';
import type { ProfileView } from './profile_view';

type TextName =
  'street_or_area' | 'house_or_building' | 'landmark' | 'apartment' | 'entrance' | 'intercom' | 'instructions';

/** An address outside the buyer's profile: its point is typed, and confirmed by a switch. */
export function AddressCard({ view, value }: { view: ProfileView; value: SavedAddress }) {
  const { page, t } = view;
  const set = (fields: Partial<SavedAddress>) => changeAddress(page, value.id, (now) => ({ ...now, ...fields }));
  const move = (fields: Partial<SavedAddress>) => set({ ...fields, map_confirmed: false });
  const field = (name: TextName, key: string = name) => (
    <Field title={t(`och.${key}`)} value={String(value[name])} onChange={(text) => set({ [name]: text })} />
  );
  const degrees = (name: 'lat' | 'lon') => (
    <Field
      title={t(`och.${name}`)}
      number
      value={value[name]}
      onChange={(text) => move({ [name]: withDecimalPoint(text) })}
    />
  );
  return (
    <Card title={t(`och.${value.label}`)}>
      <View style={kitStyles.row}>
        {ADDRESS_LABELS.map((label) => (
          <Button
            key={label}
            title={t(`och.${label}`)}
            checked={label === value.label}
            onPress={() => set({ label })}
          />
        ))}
      </View>
      <CountryAndCity
        view={view}
        value={value}
        cityTitle={t('och.city')}
        onCountry={(country_code) => country_code !== value.country_code && move({ country_code, city_id: '' })}
        onCity={(city_id) => city_id !== value.city_id && move({ city_id })}
      />
      {field('street_or_area', 'street')}
      {field('house_or_building', 'house')}
      {field('landmark')}
      {field('apartment')}
      {field('entrance')}
      <FloorField title={t('och.floor')} floor={value.floor} onChange={(floor) => set({ floor })} />
      {field('intercom')}
      {field('instructions')}
      {degrees('lat')}
      {degrees('lon')}
      <Toggle
        title={t('och.mapConfirmed')}
        value={value.map_confirmed}
        onChange={(map_confirmed) => set({ map_confirmed })}
      />
      <Button title={t('och.remove')} secondary onPress={() => removeAddress(page, value.id)} />
    </Card>
  );
}
