import { StyleSheet } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { territoryCountryName } from '../../ui_kit/copy/territory_names';
import type { OnboardingCountry } from '../records/list_page';

type Props = {
  countries: readonly OnboardingCountry[];
  value: string;
  onChange: (code: string) => void;
  title: string;
  language: AppLanguage;
};

export function CountryPicker({ countries, value, onChange, title, language }: Props) {
  const options = countries.map(({ country_code, name }) => ({
    value: country_code,
    label: territoryCountryName(country_code, language, name),
  }));
  return (
    <CompactSelect
      title={title}
      placeholder={title}
      value={value}
      options={options}
      onChange={onChange}
      style={styles.select}
    />
  );
}

const styles = StyleSheet.create({ select: { marginVertical: 6 } });
