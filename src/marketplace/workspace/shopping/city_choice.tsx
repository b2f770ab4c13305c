import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText, OrvaTextInput } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { buyerCitySelectionAction, citySelectionCopy, locationChoiceCopy } from '../chrome/home_copy';

type Option = { value: string; label: string };

type LocationChoiceProps = {
  language: AppLanguage;
  /** Another city is looked for, not the first one. */
  changing?: boolean;
  /** The button to go on stands in the page's footer. */
  footerManaged?: boolean;
  selectedCityName?: string | null;
  /** The controls for country and city. */
  selectors: ReactNode;
  canUseLocation: boolean;
  onUseLocation: () => unknown;
  canContinue: boolean;
  onContinue: () => unknown;
};

export function BuyerShoppingLocationChoice({
  language,
  changing = false,
  footerManaged = false,
  selectedCityName = null,
  selectors,
  canUseLocation,
  onUseLocation,
  canContinue,
  onContinue,
}: LocationChoiceProps) {
  return (
    <>
      {!changing && (
        <>
          <OrvaText role="heading" style={kitStyles.title}>
            {locationChoiceCopy(language, 'heading')}
          </OrvaText>
          <OrvaText style={kitStyles.muted}>{locationChoiceCopy(language, 'help')}</OrvaText>
        </>
      )}
      {selectors}
      {!changing && (
        <>
          <Card>
            <View style={styles.cardTitle}>
              <OrvaIcon name="map-pin" size={20} />
              <OrvaText role="heading" style={kitStyles.heading}>
                {locationChoiceCopy(language, 'location')}
              </OrvaText>
            </View>
            <Button
              secondary
              title={locationChoiceCopy(language, 'useLocation')}
              disabled={!canUseLocation}
              onPress={onUseLocation}
            />
          </Card>
          {!canUseLocation && <Notice text={locationChoiceCopy(language, 'noLocation')} />}
        </>
      )}
      {!footerManaged && (
        <Button
          presentation="primary"
          title={buyerCitySelectionAction(language, changing ? selectedCityName : null)}
          disabled={!canContinue}
          onPress={onContinue}
        />
      )}
    </>
  );
}

type RadiosProps = {
  title: string;
  value: string | null;
  options: readonly Option[];
  enabled: boolean;
  onChange: (value: string) => unknown;
  /** Stands beside the chosen one. */
  mark?: string;
  /** Stands under each city. */
  country?: string;
};

function Radios({ title, value, options, enabled, onChange, mark, country }: RadiosProps) {
  const isMarked = (option: Option) => mark !== undefined && option.value === value;
  return (
    <View role="radiogroup" aria-label={title} style={styles.group}>
      {options.map((option) => (
        <Pressable
          key={option.value}
          role="radio"
          aria-label={option.label}
          aria-checked={option.value === value}
          disabled={!enabled}
          onPress={() => onChange(option.value)}
          style={[styles.radio, option.value === value && styles.checked, !enabled && styles.off]}
        >
          <OrvaIcon name={country === undefined ? 'map-pin' : 'building2'} size={20} />
          <View style={[styles.names, isMarked(option) && styles.wholeName]}>
            <OrvaText style={styles.name}>{option.label}</OrvaText>
            {country ? <OrvaText style={kitStyles.muted}>{country}</OrvaText> : null}
          </View>
          {isMarked(option) && (
            <OrvaText maxFontSizeMultiplier={1.2} style={styles.mark}>
              {mark}
            </OrvaText>
          )}
        </Pressable>
      ))}
    </View>
  );
}

type SelectionProps = {
  language: AppLanguage;
  country: string;
  city: string | null;
  countries: readonly Option[];
  /** Undefined until they have been read. */
  cities: readonly Option[] | undefined;
  /** Whose lists they are: another one empties the search. */
  identity: string;
  enabled: boolean;
  onCountry: (country: string) => unknown;
  onCity: (city: string) => unknown;
};

export function BuyerCountryCitySelection({ identity, countries, country, onCountry, ...of }: SelectionProps) {
  const { language, enabled } = of;
  const chosenFirst = [...countries].sort((a, b) => Number(b.value === country) - Number(a.value === country));
  const countryName = countries.find(({ value }) => value === country)?.label ?? country;
  return (
    <>
      <OrvaText role="heading" style={kitStyles.heading}>
        {citySelectionCopy(language, 'country')}
      </OrvaText>
      <Radios
        title={citySelectionCopy(language, 'country')}
        mark={citySelectionCopy(language, 'selected')}
        value={country}
        options={chosenFirst}
        enabled={enabled}
        onChange={onCountry}
      />
      <OrvaText role="heading" style={kitStyles.heading}>
        {citySelectionCopy(language, 'city')}
      </OrvaText>
      <CitySearch key={identity} {...of} countryName={countryName} />
    </>
  );
}

type CitySearchProps = Pick<SelectionProps, 'language' | 'city' | 'cities' | 'enabled' | 'onCity'>;

function CitySearch({
  language,
  city,
  cities,
  enabled,
  onCity,
  countryName,
}: CitySearchProps & { countryName: string }) {
  const [cityQuery, setCityQuery] = useState('');
  const label = citySelectionCopy(language, 'findCity');
  const sought = cityQuery.trim().toLocaleLowerCase();
  const shown = cities?.filter((option) => option.label.toLocaleLowerCase().includes(sought));
  return (
    <>
      <OrvaTextInput
        aria-label={label}
        placeholder={label}
        placeholderTextColor={orvaColors.muted}
        value={cityQuery}
        editable={enabled}
        onChangeText={setCityQuery}
        style={kitStyles.input}
      />
      <Radios
        title={citySelectionCopy(language, 'city')}
        country={countryName}
        value={city}
        options={shown ?? []}
        enabled={enabled}
        onChange={onCity}
      />
      {shown?.length === 0 && <Notice text={citySelectionCopy(language, 'noCities')} />}
    </>
  );
}

const styles = StyleSheet.create({
  cardTitle: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  group: { gap: 8 },
  radio: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 52,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 14,
    backgroundColor: orvaColors.surface,
  },
  checked: { borderColor: orvaColors.accent, backgroundColor: orvaColors.soft },
  off: { opacity: 0.45 },
  names: { flexGrow: 1, flexShrink: 1, flexBasis: 0, paddingVertical: 6 },
  // In large text the mark gives way, not the name.
  wholeName: { flexShrink: 0, flexBasis: 'auto' },
  mark: { flexShrink: 1, textAlign: 'right' },
  name: { fontSize: 16 },
});
