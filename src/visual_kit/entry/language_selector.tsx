/*
 * Lets a person choose the app's language. With a kelvo profile the work goes to `LanguagePicker`;
 * otherwise a card shows a heading in the current language and a scrolling list of options. The
 * chosen language isn't kept here: a pick leaves through `onChange`, and the card changes its
 * language when the parent passes a new `value`. The card's own state is whether the list is open
 * and whether to show that a choice could not be saved.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { kelvoProfile } from '../../core_api/edition_profile';
import { type AppLanguage, getLanguageOption, SUPPORTED_APP_LANGUAGES } from '../../localisation/languages';
import { getLanguageCopy, translate } from '../../localisation/translate';
import { onFirstTap } from '../../platform/double_tap';
import { presentationText } from '../shop/presentation_texts';
import { ORVA_AUTH_COLORS } from './auth_colors';
import { LanguageOptions } from './language_options';
import { LanguagePicker } from './language_picker';

type LanguageSelectorProps = {
  value: AppLanguage;
  /** A choice that can't be kept rejects, with the earlier language back in `value`. */
  onChange: (code: AppLanguage) => Promise<unknown>;
  disabled?: boolean;
  /** Shows the list only when the person asks for it. */
  collapsible?: boolean;
  /** "orva" is the small form of the sign-in screens. */
  variant?: 'default' | 'orva';
};

/**
 * The passenger's form is a component of its own because it has state hooks, which must not come
 * after a conditional return. `collapsible` and `variant` reach that form alone.
 */
export function LanguageSelector(selector: LanguageSelectorProps) {
  if (!kelvoProfile()) return <PassengerSelector {...selector} />;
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

/** A choice applies at once. */
function PassengerSelector({
  value,
  onChange,
  disabled = false,
  collapsible = false,
  variant = 'default',
}: LanguageSelectorProps) {
  // The first render alone reads `collapsible`, so changing the prop later neither opens nor
  // closes the list. Without it the list starts open, and no header press can close it.
  const [expanded, setExpanded] = useState(!collapsible);
  const [unsaved, setUnsaved] = useState(false);
  const small = variant === 'orva';
  const { title, subtitle } = getLanguageCopy(value);
  const current = getLanguageOption(value).nativeLabel;

  // The list closes and the old error goes away before the save has ended. If `onChange` rejects,
  // the catch shows the error under the card and keeps the rejection from going unhandled; a
  // collapsible list stays closed.
  function choose(code: AppLanguage): void {
    if (collapsible) setExpanded(false);
    setUnsaved(false);
    onChange(code).catch(() => setUnsaved(true));
  }

  // Built once and placed in either a pressable or a plain header below. The small form adds the
  // badge and drops the subtitle, the word for "current" and the open or closed sign.
  const heading = (
    <>
      {small && (
        <View style={styles.badge} aria-hidden>
          <MaterialIcons name="language" size={17} color={ORVA_AUTH_COLORS.emeraldBright} />
        </View>
      )}
      <View style={styles.texts}>
        <Text style={styles.title}>{title}</Text>
        {!small && <Text style={styles.subtitle}>{subtitle}</Text>}
      </View>
      {collapsible && (
        <View style={styles.current}>
          {!small && <Text style={styles.subtitle}>{translate(value, 'language.current')}</Text>}
          <Text style={styles.currentName}>{current}</Text>
        </View>
      )}
      {collapsible && !small && <Text style={styles.subtitle}>{expanded ? '^' : 'v'}</Text>}
    </>
  );

  // Just a collapsible header is a button, and `disabled` stops it from opening the list too. The
  // list scrolls inside a limited height, 154 or 176, and `nestedScrollEnabled` lets it do so on
  // Android within a page that scrolls itself.
  return (
    <View style={styles.card}>
      {collapsible ? (
        <Pressable
          role="button"
          aria-label={`${title}: ${current}`}
          aria-expanded={expanded}
          aria-disabled={disabled}
          disabled={disabled}
          onPress={onFirstTap(() => setExpanded(!expanded))}
          style={({ pressed }) => [styles.header, (pressed || disabled) && styles.pressed]}
        >
          {heading}
        </Pressable>
      ) : (
        <View style={styles.header}>{heading}</View>
      )}
      {expanded && (
        <ScrollView nestedScrollEnabled keyboardShouldPersistTaps="handled" style={{ maxHeight: small ? 154 : 176 }}>
          <LanguageOptions label={title} selected={value} onSelect={choose} disabled={disabled} />
        </ScrollView>
      )}
      {unsaved && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={styles.error}>
          {presentationText(value, 'languageSaveError')}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: 6,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: ORVA_AUTH_COLORS.fieldBorder,
    backgroundColor: ORVA_AUTH_COLORS.panelStrong,
  },
  header: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 8 },
  pressed: { opacity: 0.78 },
  badge: {
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 13,
    backgroundColor: ORVA_AUTH_COLORS.badge,
  },
  // A long name of a language leaves the title room for its word, also in large text.
  texts: { flex: 1, minWidth: '28%', paddingVertical: 4 },
  title: { color: ORVA_AUTH_COLORS.white, fontSize: 14, lineHeight: 18, fontWeight: '800' },
  subtitle: { color: ORVA_AUTH_COLORS.muted, fontSize: 12, lineHeight: 16 },
  current: { flexShrink: 1, alignItems: 'flex-end' },
  currentName: {
    color: ORVA_AUTH_COLORS.emeraldBright,
    fontSize: 14,
    lineHeight: 18,
    fontWeight: '700',
    textAlign: 'right',
  },
  error: { padding: 8, color: ORVA_AUTH_COLORS.danger, fontSize: 13, lineHeight: 18 },
});
