/*
 * Draws the choice of a country out of a list that the caller has read already, and reports the
 * chosen code through onChange. It keeps no state, so the mark on a country moves only when the
 * caller passes a new value. The look around it decides between a card of buttons and a compact
 * select.
 */
import { StyleSheet } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { territoryCountryName } from '../../ui_kit/copy/territory_names';
import type { OnboardingCountry } from '../records/list_page';
import { useChooserLook } from './chooser_look';

type Props = {
  countries: readonly OnboardingCountry[];
  value: string;
  onChange: (code: string) => void;
  title: string;
  t: Translate;
  language: AppLanguage;
};

export function CountryPicker({ countries, value, onChange, title, t, language }: Props) {
  const look = useChooserLook();
  // Both looks draw from these options, so a country has the same label in each.
  const options = countries.map(({ country_code, name }) => ({
    value: country_code,
    label: territoryCountryName(country_code, language, name),
  }));
  // Here an empty list is told by a notice; the select below gets the empty options as they are.
  if (look === 'plain') {
    return (
      <Card title={title}>
        {options.map(({ value: code, label }) => (
          <Button key={code} title={label} literal checked={code === value} onPress={() => onChange(code)} />
        ))}
        {options.length === 0 && <Notice text={t('och.nothing')} />}
      </Card>
    );
  }
  // In the buyer look the title stands only in the select itself, as its title and placeholder.
  return (
    <>
      {look !== 'buyer' && <OrvaText style={kitStyles.muted}>{title}</OrvaText>}
      <CompactSelect
        title={title}
        placeholder={title}
        value={value}
        options={options}
        onChange={onChange}
        style={styles.select}
      />
    </>
  );
}

const styles = StyleSheet.create({ select: { marginVertical: 6, paddingHorizontal: 14 } });
