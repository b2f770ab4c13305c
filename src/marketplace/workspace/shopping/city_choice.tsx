import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { s } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText, OrvaTextInput } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { territoryCityName, territoryCountryName } from '../../ui_kit/copy/territory_names';
import { locationChoiceCopy } from '../chrome/home_copy';
import { choosePlace } from '../store/browsing';
import { SHOPPING_COUNTRIES } from '../store/cities';
import { useBuyerState, useWorkspace } from '../workspace_context';

type Choice = { value: string | null; options: { value: string; label: string }[]; onChange: (value: string) => void };

function useChoices() {
  const { workspace, language, shoppingLocation } = useWorkspace();
  const { code, city_id, read } = useBuyerState((state) => ({
    code: state.country_code,
    city_id: state.city_id,
    read: state.projection?.read.cities,
  }));
  const cities = (read ?? []).filter((one) => one.country_code === code);
  const cityOf = (id: string | null | undefined) => cities.find((one) => one.id === id) ?? null;
  const country: Choice = {
    value: code,
    options: SHOPPING_COUNTRIES.map((value) => ({ value, label: territoryCountryName(value, language) })),
    onChange: (value) => choosePlace(workspace, value, null),
  };
  const city: Choice = {
    value: city_id,
    options: cities.map((one) => ({ value: one.id, label: territoryCityName(one, code, language) })),
    onChange: (id) => choosePlace(workspace, code, cityOf(id)),
  };
  return { country, city, here: cityOf(shoppingLocation?.city_id) };
}

export function FirstCityChoice() {
  const { language, t } = useWorkspace();
  const { country, city, here } = useChoices();
  return (
    <>
      <OrvaText role="heading" style={s.title}>
        {locationChoiceCopy(language, 'heading')}
      </OrvaText>
      <OrvaText style={s.muted}>{locationChoiceCopy(language, 'help')}</OrvaText>
      <CompactSelect
        {...country}
        style={styles.select}
        title={t('kelvo.destinationCountry')}
        placeholder={locationChoiceCopy(language, 'chooseCountry')}
      />
      <CompactSelect
        {...city}
        style={styles.select}
        identity={country.value}
        title={shoppingCopy(language, 'city')}
        placeholder={shoppingCopy(language, 'chooseCity')}
      />
      <Card>
        <View style={styles.cardTitle}>
          <OrvaIcon name="map-pin" size={20} />
          <OrvaText role="heading" style={s.heading}>
            {locationChoiceCopy(language, 'location')}
          </OrvaText>
        </View>
        <Button
          secondary
          title={locationChoiceCopy(language, 'useLocation')}
          disabled={!here}
          onPress={() => here && city.onChange(here.id)}
        />
      </Card>
      {!here && <Notice text={locationChoiceCopy(language, 'noLocation')} />}
    </>
  );
}

function Radios({ title, inCountry, value, options, onChange }: Choice & { title: string; inCountry?: string }) {
  const { language } = useWorkspace();
  return (
    <View role="radiogroup" aria-label={title} style={styles.group}>
      {options.map((option) => (
        <Pressable
          key={option.value}
          role="radio"
          aria-label={option.label}
          aria-checked={option.value === value}
          onPress={() => onChange(option.value)}
          style={[styles.radio, option.value === value && styles.checked]}
        >
          <OrvaIcon name={inCountry ? 'building2' : 'map-pin'} size={20} />
          <View style={styles.names}>
            <OrvaText style={styles.name}>{option.label}</OrvaText>
            {inCountry ? <OrvaText style={s.muted}>{inCountry}</OrvaText> : null}
          </View>
          {!inCountry && option.value === value && <OrvaText>{locationChoiceCopy(language, 'selected')}</OrvaText>}
        </Pressable>
      ))}
    </View>
  );
}

function CityRadios({ city, country }: { city: Choice; country: string }) {
  const { language } = useWorkspace();
  const [query, setQuery] = useState('');
  const label = locationChoiceCopy(language, 'findCity');
  const sought = query.trim().toLocaleLowerCase();
  const options = city.options.filter((option) => option.label.toLocaleLowerCase().includes(sought));
  return (
    <>
      <OrvaTextInput
        aria-label={label}
        placeholder={label}
        placeholderTextColor={orvaColors.muted}
        value={query}
        onChangeText={setQuery}
        style={s.input}
      />
      <Radios {...city} options={options} title={locationChoiceCopy(language, 'city')} inCountry={country} />
      {options.length === 0 && <Notice text={locationChoiceCopy(language, 'noCities')} />}
    </>
  );
}

export function CityChange() {
  const { language } = useWorkspace();
  const { country, city } = useChoices();
  const chosenFirst = [...country.options].sort(
    (a, b) => Number(b.value === country.value) - Number(a.value === country.value),
  );
  return (
    <>
      <OrvaText role="heading" style={s.heading}>
        {locationChoiceCopy(language, 'country')}
      </OrvaText>
      <Radios {...country} options={chosenFirst} title={locationChoiceCopy(language, 'country')} />
      <OrvaText role="heading" style={s.heading}>
        {locationChoiceCopy(language, 'city')}
      </OrvaText>
      <CityRadios key={country.value} city={city} country={territoryCountryName(country.value ?? '', language)} />
    </>
  );
}

const styles = StyleSheet.create({
  select: { minHeight: 52, paddingHorizontal: 14 },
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
  names: { flex: 1, paddingVertical: 6 },
  name: { fontSize: 16 },
});
