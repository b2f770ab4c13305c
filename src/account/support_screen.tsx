/*
 * Sends a support or emergency report and takes care that pressing again after a lost answer
 * doesn't file it twice. A press makes a report from the trimmed fields and gives settleWrite both
 * the write and a way to look for its result in the inbox. When the outcome stays unclear, a ref
 * keeps what the next press needs for that search. The form is emptied only after success, and the
 * thread's id then shows below it.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useRef, useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { type IsNew, newerThan } from '../communication/thread/arrival';
import { communicationAPI } from '../core_api/endpoints/communication_api';
import { settleWrite } from '../core_api/settle_write';
import { useLanguagePreference } from '../localisation/language_preference';
import type { PassengerScreenProps } from '../navigation/routes';
import { showAlert } from '../platform/dialogs';
import { onFirstTap } from '../platform/double_tap';
import { OrvaButton } from '../visual_kit/button';
import { OrvaField } from '../visual_kit/field';
import { OrvaHeader } from '../visual_kit/header';
import { OrvaPage } from '../visual_kit/page';
import { OrvaPanel } from '../visual_kit/rows';
import { orvaText } from '../visual_kit/text_styles';
import { orvaTheme } from '../visual_kit/theme';

export function PassengerSupportScreen({ navigation }: PassengerScreenProps<'PassengerSupportScreen'>) {
  const { t } = useLanguagePreference();
  const [subjectText, setSubjectText] = useState('');
  const [messageText, setMessageText] = useState('');
  const [emergency, setEmergency] = useState(false);
  // Locks both fields, the switch and the button, so the form still shows the report that is under
  // way.
  const [sending, setSending] = useState(false);
  // Null until a report has gone through on this screen. It is shown to the passenger and is also
  // the starting point for telling newer threads from older ones.
  const [lastThreadId, setLastThreadId] = useState<string | null>(null);
  /** A press that may have arrived: what it left is what the next press of the same report looks for. */
  const unheard = useRef<{ report: string; isNew: IsNew } | null>(null);
  const subject = subjectText.trim();
  const body = messageText.trim();
  // Counted after trimming: ' Hi ' has two characters and is too short, while a message of one
  // visible character will do.
  const isComplete = subject.length >= 3 && body !== '';

  async function send(): Promise<void> {
    if (!isComplete) return showAlert(t('support.missingTitle'), t('support.missingBody'));
    setSending(true);
    const report = { subject, body, category: emergency ? 'emergency' : 'support', emergency };
    // Compares reports by value. Changing the subject, the message or the emergency switch makes
    // it a different report.
    const sent = JSON.stringify(report);
    // The same report keeps the test from its first unclear attempt, so a thread which that
    // attempt left behind still counts as new. A different report starts with a fresh test.
    const isNew = unheard.current?.report === sent ? unheard.current.isNew : newerThan([{ id: lastThreadId }]);
    const outcome = await settleWrite(
      async () => {
        const id = await communicationAPI.createSupportReport(report);
        // An answer without an id is turned into a failure, so that success always has a thread to
        // show.
        if (!id) throw new Error('support_report_without_thread');
        return id;
      },
      async () => {
        const { threads } = await communicationAPI.getInbox();
        // The subject must match exactly as it was sent, trimmed. Null means that no such thread
        // was found.
        return threads.find((thread) => isNew(thread) && thread.subject === subject)?.id ?? null;
      },
      { refusalIsFinal: true },
    );
    // Kept only when the outcome is neither done nor known. After a known failure nothing may have
    // arrived, so the next press starts anew.
    unheard.current = outcome.isDone || outcome.isKnown ? null : { report: sent, isNew };
    setSending(false);
    // Returns before the fields are emptied, so the passenger can send the same text again.
    if (!outcome.isDone) return showAlert(t('support.sendFailed'), t('support.sendFailedFallback'));
    setLastThreadId(outcome.result);
    setSubjectText('');
    setMessageText('');
    setEmergency(false);
    // Here emergency still has the value from the render of the press, so resetting the switch
    // just above doesn't change the title.
    showAlert(t(emergency ? 'support.emergencySentTitle' : 'support.sentTitle'), t('support.sentBody'));
  }

  return (
    <OrvaPage>
      <OrvaHeader title={t('support.title')} onClose={navigation.goBack} />
      <OrvaPanel style={styles.form}>
        <OrvaField
          label={t('support.subject')}
          placeholder={t('support.subjectPlaceholder')}
          value={subjectText}
          onChangeText={setSubjectText}
          maxLength={160}
          locked={sending}
        />
        <OrvaField
          label={t('support.message')}
          placeholder={t('support.messagePlaceholder')}
          value={messageText}
          onChangeText={setMessageText}
          maxLength={2000}
          multiline
          locked={sending}
        />
        <Pressable
          role="switch"
          aria-checked={emergency}
          disabled={sending}
          onPress={onFirstTap(() => setEmergency(!emergency))}
          style={[styles.toggle, emergency && styles.toggleOn]}
        >
          <MaterialIcons
            name={emergency ? 'check-box' : 'check-box-outline-blank'}
            size={22}
            color={emergency ? orvaTheme.danger : orvaTheme.textSecondary}
            aria-hidden
          />
          <Text style={[orvaText.body, styles.toggleText]}>
            {t(emergency ? 'support.emergencyEnabled' : 'support.markEmergency')}
          </Text>
        </Pressable>
        <OrvaButton
          label={t(emergency ? 'support.sendEmergencyReport' : 'support.sendSupportReport')}
          disabled={!isComplete}
          busy={sending}
          onPress={send}
        />
      </OrvaPanel>
      {lastThreadId !== null && (
        <OrvaPanel accent>
          <Text style={orvaText.title}>{t('support.lastSaved')}</Text>
          <Text selectable style={orvaText.detail}>{`${t('support.threadId')}: ${lastThreadId}`}</Text>
        </OrvaPanel>
      )}
    </OrvaPage>
  );
}

/**
 * toggleOn comes after toggle in the style array, so its border colour wins while the switch is
 * on.
 */
const styles = StyleSheet.create({
  // The English example needs 273 px inside its field, which on a small phone is all that there is.
  form: { gap: 14, paddingHorizontal: 8 },
  toggle: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.border,
  },
  toggleOn: { borderColor: orvaTheme.danger, backgroundColor: orvaTheme.dangerSoft },
  toggleText: { flex: 1, fontWeight: '700' },
});
