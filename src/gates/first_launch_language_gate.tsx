import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { kelvoProfile } from '../core_api/edition_profile';
import { useLanguagePreference, useTextsIn } from '../localisation/language_preference';
import { type AppLanguage, LANGUAGE_OPTIONS } from '../localisation/languages';
import { ORVA_AUTH_COLORS } from '../visual_kit/entry/auth_colors';
import { OrvaAuthScaffold } from '../visual_kit/entry/auth_scaffold';
import { Button, Copy, Panel, Scaffold } from '../visual_kit/entry/buyer_kit';
import { LanguageOptions } from '../visual_kit/entry/language_options';
import {
  OrvaSystemButton,
  OrvaSystemPanel,
  OrvaSystemText,
  OrvaSystemTitle,
} from '../visual_kit/entry/system_controls';
import { orvaColors } from '../visual_kit/shop/design_tokens';
import { kitStyles } from '../visual_kit/shop/kit_styles';
import { OrvaText } from '../visual_kit/shop/orva_text';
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
  const { bottom } = useSafeAreaInsets();

  async function handleContinue(): Promise<void> {
    if (saving) return;
    setSaving(true);
    const saved = await setLanguagePreference(selected).catch(() => null);
    setSaving(false);
    if (saved) onComplete(saved);
  }

  const proceed = {
    label: t(saving ? 'language.gate.saving' : 'language.gate.continue'),
    loading: saving,
    disabled: saving,
    onPress: handleContinue,
  };

  if (kelvoProfile()) {
    return (
      <Scaffold title={t('language.gate.title')}>
        <Panel>
          <Copy>{t('language.gate.subtitle')}</Copy>
          <BuyerLanguageOptions
            label={t('language.gate.title')}
            selected={selected}
            onSelect={setSelected}
            disabled={saving}
          />
        </Panel>
        <Button variant="primary" {...proceed} />
      </Scaffold>
    );
  }

  return (
    <View style={styles.screen}>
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
      </OrvaAuthScaffold>
      {/* Over the page, not at its end: on a small phone that lies below the edge. */}
      <View style={[styles.foot, { paddingBottom: bottom + 12 }]}>
        <OrvaSystemButton variant="primary" icon="check-circle" style={styles.proceed} {...proceed} />
      </View>
    </View>
  );
}

function BuyerLanguageOptions({
  label,
  selected,
  onSelect,
  disabled,
}: {
  label: string;
  selected: AppLanguage;
  onSelect: (code: AppLanguage) => void;
  disabled: boolean;
}) {
  return (
    <View role="radiogroup" aria-label={label}>
      {LANGUAGE_OPTIONS.map((option) => (
        <Pressable
          key={option.code}
          role="radio"
          aria-label={option.nativeLabel}
          aria-checked={option.code === selected}
          aria-disabled={disabled}
          disabled={disabled}
          onPress={() => onSelect(option.code)}
          style={[kitStyles.card, styles.buyerOption, option.code === selected && styles.buyerSelected]}
        >
          <OrvaText style={kitStyles.text}>{option.nativeLabel}</OrvaText>
          {option.label !== option.nativeLabel && <OrvaText style={kitStyles.muted}>{option.label}</OrvaText>}
        </Pressable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  foot: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: 18,
    paddingTop: 12,
    backgroundColor: ORVA_AUTH_COLORS.panelStrong,
  },
  proceed: { width: '100%', maxWidth: 444, alignSelf: 'center' },
  buyerOption: { minHeight: 52, justifyContent: 'center', gap: 0, marginVertical: 4, paddingVertical: 5 },
  buyerSelected: { borderColor: orvaColors.accent, backgroundColor: orvaColors.soft },
  recommended: { paddingLeft: 12, borderLeftWidth: 3, borderLeftColor: ORVA_AUTH_COLORS.emerald },
  recommendedLabel: { color: ORVA_AUTH_COLORS.muted, fontSize: 13, lineHeight: 17 },
  recommendedLanguage: { color: ORVA_AUTH_COLORS.white, fontSize: 16, lineHeight: 21, fontWeight: '700' },
});
