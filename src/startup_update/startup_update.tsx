import { useIsFocused } from '@react-navigation/native';
import { createContext, useContext, useEffect, useState, useSyncExternalStore } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import type { EditionRole } from '../core_api/build_settings';
import { type AppLanguage, normalizeLanguage } from '../localisation/languages';
import { appState } from '../platform/app_state';
import { links } from '../platform/links';
import { phoneSystem } from '../platform/system';
import { Modal } from '../platform/tap_guard';
import type { UpdateCandidate } from './release';
import { updateCopy } from './update_copy';
import { runningRelease, startupUpdateSession as session } from './update_session';

const SHOW_AFTER_MS = 1200;

/** True while something more important is open: every offer below holds back. */
export const StartupUpdateSuppressed = createContext(false);

export function useStartupUpdateCheck(role: EditionRole): void {
  // The start has better things to do, and an offer waits a while anyway.
  useEffect(() => phoneSystem.afterInteractions(() => void session.check(runningRelease(role))), [role]);
}

/** What a screen places to let a newer release be offered over it. */
export function StartupUpdatePrompt({
  role,
  language,
  allowed,
}: {
  role: EditionRole;
  language: AppLanguage;
  allowed: boolean;
}) {
  useStartupUpdateCheck(role);
  const isFocused = useIsFocused();
  return <StartupUpdateOffer language={language} allowed={allowed && isFocused} />;
}

const isAppActive = () => appState.current() === 'active';
const readCandidate = () => session.candidate;

export function StartupUpdateOffer({ language, allowed }: { language: AppLanguage; allowed: boolean }) {
  const [owner] = useState(() => ({}));
  const [granted, setGranted] = useState(false);
  const isActive = useSyncExternalStore(appState.subscribe, isAppActive);
  const isSuppressed = useContext(StartupUpdateSuppressed);
  const isEligible = allowed && isActive && !isSuppressed;
  const candidate = useSyncExternalStore(session.subscribe, readCandidate);
  const isVisible = useSyncExternalStore(session.subscribe, () => session.isVisible(owner, isEligible && granted));

  useEffect(() => {
    if (!isEligible || !candidate) return;
    const timer = setTimeout(() => setGranted(session.claim(owner)), SHOW_AFTER_MS);
    return () => {
      clearTimeout(timer);
      setGranted(false);
      session.release(owner);
    };
  }, [isEligible, candidate, owner]);

  return isVisible && candidate ? <UpdateDialog language={language} candidate={candidate} /> : null;
}

function UpdateDialog({ language, candidate }: { language: AppLanguage; candidate: UpdateCandidate }) {
  const [attempt, setAttempt] = useState<'none' | 'running' | 'failed'>('none');
  const copy = updateCopy[normalizeLanguage(language)];
  const isRunning = attempt === 'running';
  const dismiss = () => session.dismiss();

  async function update(): Promise<void> {
    if (isRunning) return;
    setAttempt('running');
    try {
      await links.openUrl(candidate.url);
      dismiss();
    } catch {
      setAttempt('failed');
    }
  }

  return (
    <Modal
      aria-label={copy.title}
      transparent
      visible
      animationType="fade"
      statusBarTranslucent
      onRequestClose={dismiss}
    >
      <View style={styles.shade}>
        <View accessibilityViewIsModal style={styles.card}>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            style={styles.texts}
            contentContainerStyle={styles.textsContent}
          >
            <Text role="heading" style={styles.title}>
              {copy.title}
            </Text>
            <Text style={styles.version}>{candidate.versionName}</Text>
            <Text style={styles.body}>{copy.body}</Text>
            {attempt === 'failed' && (
              <Text role="alert" accessibilityLiveRegion="assertive" style={styles.failed}>
                {copy.failed}
              </Text>
            )}
          </ScrollView>
          <Pressable
            role="button"
            aria-label={copy.update}
            aria-disabled={isRunning}
            aria-busy={isRunning}
            disabled={isRunning}
            onPress={() => void update()}
            style={({ pressed }) => [styles.update, (pressed || isRunning) && styles.dimmed]}
          >
            <Text style={styles.updateText}>{copy.update}</Text>
          </Pressable>
          <Pressable role="button" onPress={dismiss} style={({ pressed }) => [styles.later, pressed && styles.dimmed]}>
            <Text style={styles.laterText}>{copy.later}</Text>
          </Pressable>
        </View>
      </View>
    </Modal>
  );
}

const GREEN = '#0A7A36';

const styles = StyleSheet.create({
  shade: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 20,
    backgroundColor: 'rgba(0, 0, 0, 0.6)',
  },
  card: { width: '100%', maxWidth: 440, maxHeight: '90%', padding: 22, borderRadius: 20, backgroundColor: '#FFFFFF' },
  texts: { flexGrow: 0, flexShrink: 1 },
  textsContent: { gap: 8, paddingBottom: 18 },
  title: { color: '#0B1720', fontSize: 22, lineHeight: 28, fontWeight: '800' },
  version: { color: GREEN, fontSize: 16, lineHeight: 21, fontWeight: '700' },
  body: { color: '#33424F', fontSize: 16, lineHeight: 23 },
  failed: { color: '#B3261E', fontSize: 15, lineHeight: 21, fontWeight: '600' },
  update: {
    minHeight: 50,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderRadius: 14,
    backgroundColor: GREEN,
  },
  updateText: { color: '#FFFFFF', fontSize: 17, fontWeight: '800', textAlign: 'center' },
  later: { minHeight: 48, alignItems: 'center', justifyContent: 'center', marginTop: 6 },
  laterText: { color: GREEN, fontSize: 16, fontWeight: '700', textAlign: 'center' },
  dimmed: { opacity: 0.6 },
});
