import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { kelvoProfile } from '../../core_api/edition_profile';
import { useLanguagePreference } from '../../localisation/language_preference';
import { type AppLanguage, getLanguageOption, SUPPORTED_APP_LANGUAGES } from '../../localisation/languages';
import { presentationText } from '../shop/presentation_texts';
import { ORVA_AUTH_COLORS } from './auth_colors';
import { LanguageOptions } from './language_options';
import { LanguagePicker } from './language_picker';

type LanguageSelectorProps = {
  value: AppLanguage;
  /** A choice that can't be kept rejects, with the earlier language back in `value`. */
  onChange: (code: AppLanguage) => Promise<unknown>;
  disabled?: boolean;
};

export function LanguageSelector(selector: LanguageSelectorProps) {
  if (!kelvoProfile()) return <UnfoldingSelector {...selector} />;
  const { value, onChange, disabled } = selector;
  return (
    <LanguagePicker
      mode="initial"
      language={value}
      languages={SUPPORTED_APP_LANGUAGES}
      onChange={onChange}
      disabled={disabled}
    />
  );
}

/** One row with the current language; a press unfolds the others, and a choice applies at once. */
function UnfoldingSelector({ value, onChange, disabled = false }: LanguageSelectorProps) {
  const { t } = useLanguagePreference();
  const [expanded, setExpanded] = useState(false);
  const [unsaved, setUnsaved] = useState(false);
  const current = getLanguageOption(value).nativeLabel;

  function choose(code: AppLanguage): void {
    setExpanded(false);
    setUnsaved(false);
    onChange(code).catch(() => setUnsaved(true));
  }

  return (
    <View style={styles.card}>
      <Pressable
        role="button"
        aria-label={`${t('language.title')}: ${current}`}
        aria-expanded={expanded}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={() => setExpanded(!expanded)}
        style={({ pressed }) => [styles.header, (pressed || disabled) && styles.pressed]}
      >
        <MaterialIcons name="language" size={20} color={ORVA_AUTH_COLORS.emeraldBright} aria-hidden />
        <Text style={styles.title}>{t('language.title')}</Text>
        <Text style={styles.current}>{current}</Text>
        <MaterialIcons
          name={expanded ? 'expand-less' : 'expand-more'}
          size={22}
          color={ORVA_AUTH_COLORS.silver}
          aria-hidden
        />
      </Pressable>
      {expanded && (
        <LanguageOptions label={t('language.title')} selected={value} onSelect={choose} disabled={disabled} />
      )}
      {unsaved && (
        <Text role="alert" style={styles.error}>
          {presentationText(value, 'languageSaveError')}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 6, borderRadius: 12, backgroundColor: ORVA_AUTH_COLORS.panelStrong },
  header: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 12,
    borderRadius: 12,
    backgroundColor: 'rgba(145, 160, 178, 0.1)',
  },
  pressed: { opacity: 0.78 },
  error: { color: ORVA_AUTH_COLORS.danger, fontSize: 14, lineHeight: 19 },
  title: { color: ORVA_AUTH_COLORS.silver, fontSize: 15, lineHeight: 20 },
  current: {
    flex: 1,
    color: ORVA_AUTH_COLORS.white,
    fontSize: 15,
    lineHeight: 20,
    fontWeight: '700',
    textAlign: 'right',
  },
});
