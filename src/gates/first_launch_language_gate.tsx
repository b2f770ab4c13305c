import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference, useTextsIn } from '../localisation/language_preference';
import type { AppLanguage } from '../localisation/languages';
import { ORVA_AUTH_COLORS } from '../visual_kit/entry/auth_colors';
import { OrvaAuthScaffold } from '../visual_kit/entry/auth_scaffold';
import { LanguageOptions } from '../visual_kit/entry/language_options';
import {
  OrvaSystemButton,
  OrvaSystemPanel,
  OrvaSystemText,
  OrvaSystemTitle,
} from '../visual_kit/entry/system_controls';
import { getRecommendedLanguageLabel } from './first_launch_language';

/** Asks for the app's language once; its own texts follow the choice before it is kept. */
export function FirstLaunchLanguageGate({
  recommendedLanguage,
  onComplete,
}: {
  recommendedLanguage: AppLanguage;
  onComplete: (language: AppLanguage) => void;
}) {
  const { setLanguagePreference } = useLanguagePreference();
  const [selected, setSelected] = useState(recommendedLanguage);
  const [saving, setSaving] = useState(false);
  const t = useTextsIn(selected);

  async function handleContinue(): Promise<void> {
    if (saving) return;
    setSaving(true);
    const saved = await setLanguagePreference(selected).catch(() => null);
    setSaving(false);
    if (saved) onComplete(saved);
  }

  return (
    <OrvaAuthScaffold title={t('auth.passenger.title')}>
      <OrvaSystemPanel>
        <OrvaSystemTitle>{t('language.gate.title')}</OrvaSystemTitle>
        <OrvaSystemText>{t('language.gate.subtitle')}</OrvaSystemText>
        <View style={styles.recommended}>
          <Text style={styles.recommendedLabel}>{t('language.gate.recommended')}</Text>
          <Text style={styles.recommendedLanguage}>{getRecommendedLanguageLabel(recommendedLanguage)}</Text>
        </View>
        <LanguageOptions
          label={t('language.gate.title')}
          selected={selected}
          onSelect={setSelected}
          disabled={saving}
          badge={{ code: recommendedLanguage, text: t('language.gate.recommended') }}
        />
        <OrvaSystemText tone="muted">{t('language.gate.fallback')}</OrvaSystemText>
      </OrvaSystemPanel>
      <OrvaSystemButton
        variant="primary"
        label={t(saving ? 'language.gate.saving' : 'language.gate.continue')}
        icon="check-circle"
        loading={saving}
        disabled={saving}
        onPress={handleContinue}
      />
    </OrvaAuthScaffold>
  );
}

const styles = StyleSheet.create({
  recommended: { paddingLeft: 12, borderLeftWidth: 3, borderLeftColor: ORVA_AUTH_COLORS.emerald },
  recommendedLabel: { color: ORVA_AUTH_COLORS.muted, fontSize: 13, lineHeight: 17 },
  recommendedLanguage: { color: ORVA_AUTH_COLORS.white, fontSize: 16, lineHeight: 21, fontWeight: '700' },
});
