import type { ComponentType } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { showAlert } from '../../../platform/dialogs';
import { buyerText } from '../../../sign_in/buyer_text';
import type { MapVenue } from '../../discovery/map/commerce_map_props';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { completionText } from '../../ui_kit/copy/completion_text';
import { copyTable } from '../../ui_kit/copy/copy_table';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { useCityVenues } from '../choosers/city_venues';
import { cameWithPin, changeAddress, forgetAddress, unsavedRemovals } from '../page/address_edits';
import { CountryAndCity, FloorField } from '../panels/address_controls';
import { Emblem } from '../panels/emblem';
import { buyerFormText, profileText } from '../panels/profile_copy';
import type { ProfileView } from '../panels/profile_view';
import { addressLine, atPoint, inCity, inCountry, onTypedStreet, type SavedAddress } from '../records/saved_address';

export type AddressMapPicker = ComponentType<{
  value: SavedAddress;
  streetCameWithPin: boolean;
  venues: readonly MapVenue[] | null;
  t: Translate;
  onDraftPoint: (point: { lat: string; lon: string; address?: string; isGuess?: boolean }) => void;
}>;

const removalText = copyTable({
  unsaved: [
    'Removed here, but this is not saved yet.',
    'Удалён, но это ещё не сохранено.',
    'Нест карда шуд, вале ин ҳанӯз сабт нашудааст.',
    'Eliminada aquí, pero aún no se guardó.',
    'O‘chirildi, lekin bu hali saqlanmadi.',
  ],
});

type Props = ProfileView & { MapPicker: AddressMapPicker | undefined };

function BuyerAddressEmpty({ language }: { language: AppLanguage }) {
  return (
    <Card>
      <Emblem
        icon="map-pin"
        heading={profileText(language, 'noAddresses')}
        text={profileText(language, 'noAddressesHint')}
      />
    </Card>
  );
}

export function AddressSection(props: Props) {
  const { page, state, t, language } = props;
  const addresses = state.form.saved_addresses;
  const removed = state.editedAddress === null ? unsavedRemovals(state) : [];
  return (
    <>
      {removed.map((address) => (
        <Card key={address.id} title={t(`och.${address.label}`)}>
          <Notice text={addressLine(address)} />
          <Notice text={removalText(language, 'unsaved')} />
        </Card>
      ))}
      {addresses.length + removed.length === 0 && <BuyerAddressEmpty language={language} />}
      {addresses.length > 0 && state.editedAddress === null && <Notice text={buyerText(language, 'addressHelp')} />}
      {addresses.map((address) =>
        address.id === state.editedAddress ? (
          <BuyerAddressEditor key={address.id} {...props} value={address} />
        ) : (
          <Card key={address.id} title={t(`och.${address.label}`)}>
            <Notice text={addressLine(address)} />
            <Button
              title={completionText(language, 'addressEdit')}
              secondary
              onPress={() => page.set({ editedAddress: address.id })}
            />
          </Card>
        ),
      )}
    </>
  );
}

function BuyerAddressEditor({ MapPicker, value, ...view }: Props & { value: SavedAddress }) {
  const { page, t, language, enabled } = view;
  const { id, country_code, city_id } = value;
  const venues = useCityVenues(page.owner.api, country_code, city_id, enabled);
  const change = (changed: (address: SavedAddress) => SavedAddress) => changeAddress(page, id, changed);
  const askToRemove = () =>
    showAlert(buyerFormText(language, 'remove'), addressLine(value), [
      { text: t('kelvo.cancel'), style: 'cancel' },
      { text: buyerFormText(language, 'remove'), style: 'destructive', onPress: () => forgetAddress(page, id) },
    ]);
  const typed = (name: 'house_or_building' | 'apartment' | 'entrance' | 'intercom' | 'instructions') => ({
    value: String(value[name]),
    onChange: (text: string) => change((address) => ({ ...address, [name]: text })),
  });

  return (
    <>
      <CountryAndCity
        view={view}
        value={value}
        cityTitle={profileText(language, 'city')}
        onCountry={(code) => change((address) => inCountry(address, code))}
        onCity={(city) => change((address) => inCity(address, city))}
      />
      {city_id && MapPicker ? (
        <MapPicker
          value={value}
          streetCameWithPin={cameWithPin(page, value)}
          venues={venues}
          t={t}
          onDraftPoint={(point) => {
            page.tappedPins.set(id, !point.isGuess);
            change((address) => atPoint(address, point));
          }}
        />
      ) : null}
      <Field
        title={t('och.street')}
        value={value.street_or_area}
        onChange={(street) => {
          page.typedStreets.set(id, street);
          change((address) => onTypedStreet(address, street, page.tappedPins.get(id) === true));
        }}
      />
      <Field title={buyerFormText(language, 'house')} {...typed('house_or_building')} />
      <DetailDisclosure title={buyerFormText(language, 'details')} identity={id}>
        <Field title={t('och.apartment')} {...typed('apartment')} />
        <Field title={t('och.entrance')} {...typed('entrance')} />
        <FloorField
          title={t('och.floor')}
          floor={value.floor}
          onChange={(floor) => change((address) => ({ ...address, floor }))}
        />
        <Field title={t('och.intercom')} {...typed('intercom')} />
        <Field title={profileText(language, 'instructions')} multiline {...typed('instructions')} />
      </DetailDisclosure>
      <Button title={buyerFormText(language, 'remove')} secondary onPress={askToRemove} />
    </>
  );
}
