/*
 * Offers a choice of language that takes effect once it is confirmed. The button starts a visit
 * and copies the current language into `marked`; presses on the options move that mark, and
 * `confirm` hands it to `onChange`, then closes the chooser or shows an error. State drives what
 * is drawn, while two refs hold the visit in force and whether a save is running, so that late
 * results and quick second presses are judged by the present and not by an older render. Leaving
 * the app or changing the region ends the visit.
 */
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaProvider, SafeAreaView } from 'react-native-safe-area-context';
import { commerceLanguages } from '../../localisation/commerce_coverage';
import { useCommerceRegion } from '../../localisation/commerce_region';
import type { AppLanguage } from '../../localisation/languages';
import { appState } from '../../platform/app_state';
import { Modal } from '../../platform/tap_guard';
import { orvaColors } from '../shop/design_tokens';
import { kitStyles } from '../shop/kit_styles';
import { OrvaIcon } from '../shop/orva_icon';
import { OrvaText } from '../shop/orva_text';
import { languageNames, presentationText } from '../shop/presentation_texts';
import { sharedCopy } from './shared_copy';

/**
 * Also the outer limit: a language that isn't listed here is not offered, whatever the arguments
 * of `offeredLanguages` say.
 */
const order: readonly AppLanguage[] = ['ru', 'tg', 'uz', 'en', 'es-419'];

/** What of the given languages the marketplace speaks in a country, in the chooser's order. */
export function offeredLanguages(languages: readonly AppLanguage[], allowed: readonly AppLanguage[]): AppLanguage[] {
  // Filtering `order` rather than `languages` is what fixes the sequence and rules out duplicates.
  return order.filter((code) => languages.includes(code) && (allowed.length === 0 || allowed.includes(code)));
}

/** One opening of the chooser, told apart by its identity. */
type Visit = { from: AppLanguage };

/** The marketplace's choice of language: a small button, and a full screen where the choice is confirmed. */
export function LanguagePicker({
  language,
  languages,
  onChange,
  disabled = false,
  mode = 'settings',
  iconOnly = false,
  presentation = 'compact',
}: {
  language: AppLanguage;
  languages: readonly AppLanguage[];
  /** Rejects when the choice can't be kept. */
  onChange: (code: AppLanguage) => Promise<unknown>;
  disabled?: boolean;
  /**
   * 'settings' has a back arrow; 'initial' has a hint and asks to continue instead. The system's
   * request to close works in both.
   */
  mode?: 'settings' | 'initial';
  /**
   * Takes away the button's border and background; the language code and the arrow stay.
   */
  iconOnly?: boolean;
  presentation?: 'compact' | 'row';
}) {
  const { enabled, namespace, country } = useCommerceRegion();
  // A string, so that the effect below compares it by value. JSON keeps the two parts apart where
  // plain joining could make different pairs look alike.
  const scope = JSON.stringify([namespace, country]);
  const [visit, setVisit] = useState<Visit | null>(null);
  // Overwritten at every opening, so a mark from an abandoned visit doesn't come back.
  const [marked, setMarked] = useState(language);
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);
  /** The visit in force: what belongs to another one comes too late. */
  const current = useRef<Visit | null>(null);
  // Needed besides `busy`, which changes with the next render: the ref is set at once, so a second
  // press before that render is turned away.
  const saving = useRef(false);

  // Moves the ref and the state together and clears the error, so a visit starts without the
  // message of the one before.
  function show(next: Visit | null): void {
    current.current = next;
    setVisit(next);
    setFailed(false);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: another country's chooser has other languages.
  useEffect(() => {
    // Unlike `close`, this doesn't wait for a running save. The save goes on, but its outcome
    // finds another value in `current` and neither closes anything nor shows an error.
    const leave = () => {
      current.current = null;
      setVisit(null);
      setFailed(false);
    };
    const unsubscribe = appState.subscribe((state) => state !== 'active' && leave());
    // Runs on unmount and whenever `scope` changes, so a chooser with the former country's
    // languages doesn't stay open.
    return () => {
      unsubscribe();
      leave();
    };
  }, [scope]);

  // Stands below the hooks, because React needs them called in the same order at every render.
  if (enabled && country === 'RU') return null;
  // With the region switched off the empty list lifts the limit, and what is left is `languages`
  // in the chooser's order.
  const offered = offeredLanguages(languages, enabled ? commerceLanguages(country) : []);

  function open(): void {
    // `saving` is shared by all visits: after the app was left during a save, the chooser can't be
    // opened again until that save has ended.
    if (disabled || saving.current) return;
    setMarked(language);
    show({ from: language });
  }

  function close(): void {
    if (!saving.current) show(null);
  }

  async function confirm(): Promise<void> {
    // `visit` comes from the render that made this function and `current` from now; if they
    // differ, the press belongs to a visit that is over. The last check matters when the current
    // language isn't offered: with 'uz' in use and just 'ru', 'tg' and 'en' allowed, `marked`
    // starts as 'uz' and confirming does nothing until another is chosen.
    if (saving.current || disabled || !visit || current.current !== visit || !offered.includes(marked)) return;
    saving.current = true;
    setBusy(true);
    setFailed(false);
    try {
      await onChange(marked);
      if (current.current === visit) show(null);
    } catch {
      if (current.current === visit) setFailed(true);
    } finally {
      // Done whether or not the visit is still in force; otherwise a save that outlived its visit
      // would leave the button locked.
      saving.current = false;
      setBusy(false);
    }
  }

  const name = languageNames[language] ?? language;
  const locked = disabled || busy;
  // The chooser's texts follow `language`, not `marked`, so they don't change while the user tries
  // out options.
  const onward = sharedCopy(language, mode === 'initial' ? 'continue' : 'done');
  // The chooser brings its own `SafeAreaProvider`, as a modal is a window of its own whose insets
  // have to be measured there.
  return (
    <>
      <Pressable
        role="button"
        aria-label={`${presentationText(language, 'language')} · ${name}`}
        aria-disabled={locked}
        disabled={locked}
        onPress={open}
        style={[presentation === 'row' ? styles.row : styles.compact, iconOnly && styles.bare, locked && styles.locked]}
      >
        {presentation === 'row' ? (
          <>
            <OrvaIcon name="languages" />
            <View style={styles.rowTexts}>
              <OrvaText style={kitStyles.text}>{sharedCopy(language, 'languageTitle')}</OrvaText>
              <OrvaText style={kitStyles.muted}>{name}</OrvaText>
            </View>
            <OrvaIcon name="chevron-right" size={20} />
          </>
        ) : (
          <>
            <OrvaText style={styles.code}>{language === 'es-419' ? 'ES' : language.toUpperCase()}</OrvaText>
            <OrvaIcon name="chevron-down" size={18} />
          </>
        )}
      </Pressable>
      <Modal visible={visit !== null} animationType="none" onRequestClose={close}>
        <SafeAreaProvider>
          <SafeAreaView style={kitStyles.page}>
            <View style={styles.header}>
              {mode === 'settings' && (
                <Pressable
                  role="button"
                  aria-label={sharedCopy(language, 'back')}
                  aria-disabled={busy}
                  disabled={busy}
                  onPress={close}
                  style={styles.back}
                >
                  <OrvaIcon name="arrow-left" />
                </Pressable>
              )}
              <OrvaText role="heading" style={[kitStyles.heading, styles.title]}>
                {sharedCopy(language, 'languageTitle')}
              </OrvaText>
            </View>
            <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.list}>
              {mode === 'initial' && (
                <OrvaText style={kitStyles.muted}>{sharedCopy(language, 'languageHint')}</OrvaText>
              )}
              <View role="radiogroup" aria-label={sharedCopy(language, 'languageTitle')} style={styles.options}>
                {offered.map((code) => (
                  <Pressable
                    key={code}
                    role="radio"
                    aria-label={languageNames[code]}
                    aria-checked={code === marked}
                    aria-disabled={locked}
                    disabled={locked}
                    onPress={() => setMarked(code)}
                    style={[styles.option, code === marked && styles.marked]}
                  >
                    {mode === 'initial' && <OrvaIcon name="languages" size={20} color={orvaColors.muted} />}
                    <OrvaText style={[kitStyles.text, styles.title]}>{languageNames[code]}</OrvaText>
                    {code === marked && <OrvaIcon name="check" size={20} />}
                  </Pressable>
                ))}
              </View>
              {failed && (
                <OrvaText role="alert" accessibilityLiveRegion="assertive" style={styles.failed}>
                  {presentationText(language, 'languageSaveError')}
                </OrvaText>
              )}
            </ScrollView>
            <View style={styles.footer}>
              <Pressable
                role="button"
                aria-label={onward}
                aria-disabled={locked}
                aria-busy={busy}
                disabled={locked}
                onPress={confirm}
                style={[kitStyles.button, styles.confirm, locked && styles.locked]}
              >
                {busy && <ActivityIndicator size="small" color={orvaColors.text} aria-hidden />}
                <OrvaText style={kitStyles.buttonText}>{onward}</OrvaText>
              </Pressable>
            </View>
          </SafeAreaView>
        </SafeAreaProvider>
      </Modal>
    </>
  );
}

/**
 * `title` serves the option names too: its `flex: 1` takes up the free width and pushes the check
 * mark to the far edge.
 */
const styles = StyleSheet.create({
  compact: {
    minWidth: 44,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 4,
    paddingHorizontal: 12,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  bare: { borderColor: 'transparent', backgroundColor: 'transparent', alignSelf: 'center', paddingHorizontal: 4 },
  code: { fontSize: 15, lineHeight: 21, fontWeight: '600' },
  row: { minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: 12 },
  rowTexts: { flex: 1 },
  locked: { opacity: 0.5 },
  header: { minHeight: 60, flexDirection: 'row', alignItems: 'center', paddingHorizontal: 20 },
  back: { width: 44, minHeight: 44, justifyContent: 'center' },
  title: { flex: 1 },
  list: { gap: 12, paddingHorizontal: 20, paddingBottom: 20 },
  options: { gap: 8 },
  option: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 6,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  marked: { borderColor: orvaColors.accent, backgroundColor: orvaColors.soft },
  failed: { color: orvaColors.danger, fontSize: 14, lineHeight: 20 },
  footer: { paddingHorizontal: 20, paddingVertical: 12 },
  confirm: { flexDirection: 'row', gap: 8 },
});
