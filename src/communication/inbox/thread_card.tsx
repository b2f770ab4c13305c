/*
 * Draws one thread of the inbox as a card that can be pressed. The labels and the badge come from
 * the inbox rules, the subject and the last message pass through the agents' translations, and
 * dates follow the chosen language. The card keeps no state and requests nothing: it shows the
 * thread it is given and leaves the press to its caller.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { CommunicationThread } from '../../core_api/endpoints/communication_api';
import { formatIsoOrDash } from '../../localisation/dates';
import { useLanguagePreference } from '../../localisation/language_preference';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { localizePassengerAgentMessageBody, localizePassengerAgentSubject } from './agent_texts';
import { priorityLabel, senderLabel, statusLabel, threadTypeLabel, unreadBadge } from './inbox_rules';

export function ThreadCard({ thread, onPress }: { thread: CommunicationThread; onPress: () => void }) {
  const { t, language } = useLanguagePreference();
  // Null when nothing is unread; the corner of the card then shows the priority instead.
  const badge = unreadBadge(thread);
  // Either field alone is enough to give the card its emergency colours.
  const isEmergency = thread.priority === 'emergency' || thread.thread_type === 'emergency';
  // Decides both words and style below: without a last message the card shows the inbox's empty
  // title in the fainter detail style.
  const last = thread.last_message;
  // Later styles win, so an unread emergency has the accent border of `unread` on the danger
  // background of `emergency`. That background still marks the emergency when the badge has taken
  // the place of the priority label.
  return (
    <Pressable
      role="button"
      onPress={() => onPress()}
      style={({ pressed }) => [
        styles.card,
        isEmergency && styles.emergency,
        badge !== null && styles.unread,
        pressed && styles.pressed,
      ]}
    >
      <View style={styles.row}>
        <Text style={[styles.capitals, styles.type]}>{threadTypeLabel(t, thread.thread_type)}</Text>
        {badge ? (
          <Text style={styles.badge}>{badge}</Text>
        ) : (
          <Text style={[styles.capitals, isEmergency && styles.red]}>{priorityLabel(t, thread.priority)}</Text>
        )}
      </View>
      <Text style={orvaText.title}>{localizePassengerAgentSubject(thread.subject, language)}</Text>
      <Text numberOfLines={3} style={last ? orvaText.body : orvaText.detail}>
        {last
          ? `${senderLabel(t, last.sender_role)}: ${localizePassengerAgentMessageBody(last.body, language, t)}`
          : t('inbox.emptyTitle')}
      </Text>
      <View style={styles.row}>
        <Text style={styles.meta}>{`${t('inbox.statusLabel')}: ${statusLabel(t, thread.status)}`}</Text>
        <Text style={styles.meta}>{formatIsoOrDash(thread.updated_at, language)}</Text>
      </View>
      {thread.related_ride_id ? (
        <Text style={styles.meta}>{`${t('inbox.rideLabel')} · ${formatIsoOrDash(thread.created_at, language)}`}</Text>
      ) : null}
    </Pressable>
  );
}

/**
 * The 66 appended to the danger colour is its alpha, 0x66 of 0xFF or 40 percent, which works only
 * while the theme gives that colour as six hex digits.
 */
const styles = StyleSheet.create({
  card: {
    gap: 6,
    padding: 16,
    borderRadius: orvaTheme.radius.lg,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surface,
  },
  emergency: { borderColor: `${orvaTheme.danger}66`, backgroundColor: orvaTheme.dangerSurface },
  unread: { borderColor: orvaTheme.accent },
  pressed: { opacity: 0.75 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', columnGap: 12 },
  capitals: { ...orvaText.label, textTransform: 'uppercase', letterSpacing: 0.5 },
  type: { color: orvaTheme.accent },
  red: { color: orvaTheme.danger },
  badge: {
    minWidth: 24,
    paddingHorizontal: 6,
    borderRadius: orvaTheme.radius.pill,
    backgroundColor: orvaTheme.accent,
    color: orvaTheme.accentInk,
    fontSize: 12,
    lineHeight: 24,
    fontWeight: '900',
    textAlign: 'center',
  },
  meta: { ...orvaText.detail, fontSize: 12 },
});
