/*
 * Draws one agent notice as a popup, in one of two layouts picked by the kind of the notice. The
 * texts and button labels arrive finished in the notice, and the cards keep no state of their own.
 * What is pressed goes back through `onDismiss` and `onOpen`, so whoever draws the card decides
 * what happens next.
 */
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { OrvaButton, OrvaSignButton } from '../../visual_kit/button';
import { PopupWindow } from '../../visual_kit/popup_window';
import { orvaTheme } from '../../visual_kit/theme';
import type { AgentNotice } from './agent_notice';
import { FinanceWelcomeBonusFireworks } from './bonus_fireworks';

type CardProps = { notice: AgentNotice; onDismiss: () => void; onOpen: () => void };

export function AgentNoticeCard(props: CardProps) {
  // Just this kind gets the card without an open button; a kind not named here falls to
  // `MessageCard`.
  const isLongMessage = props.notice.kind === 'onboarding_verification_complete';
  return isLongMessage ? <VerificationCompleteCard {...props} /> : <MessageCard {...props} />;
}

function MessageCard({ notice, onDismiss, onOpen }: CardProps) {
  const isFestive = notice.kind === 'finance_welcome_bonus';
  // The kicker and the primary button share this colour, so a notice of kind 'onboarding' turns
  // both orange and the others keep the theme's accent.
  const color = notice.kind === 'onboarding' ? ONBOARDING : orvaTheme.accent;
  return (
    <PopupWindow label={notice.title} onClose={onDismiss} closesOnTouchBeside style={styles.card}>
      {isFestive && <FinanceWelcomeBonusFireworks />}
      <Text style={[styles.kicker, { color }]}>{notice.kicker}</Text>
      <Text role="heading" style={styles.title}>
        {notice.title}
      </Text>
      {isFestive && notice.amountText !== '' && <Text style={styles.amount}>{`+${notice.amountText}`}</Text>}
      <ScrollView keyboardShouldPersistTaps="handled" style={styles.bodyArea}>
        <Text style={styles.body}>{notice.body}</Text>
      </ScrollView>
      <View style={styles.buttons}>
        <OrvaButton
          label={notice.primaryLabel}
          onPress={onOpen}
          style={[styles.button, { backgroundColor: color, borderColor: color }]}
        />
        <OrvaButton label={notice.secondaryLabel} onPress={onDismiss} tone="quiet" style={styles.button} />
      </View>
    </PopupWindow>
  );
}

/**
 * Takes no `onOpen`, since closing is all this card offers. Its × button calls the same
 * `onDismiss` as the popup's own closing.
 */
function VerificationCompleteCard({ notice, onDismiss }: CardProps) {
  const { t } = useLanguagePreference();
  // The card takes at most 84% of the window's height and never more than 700: a window of 800
  // gives 672, one of 900 would give 756 and is held at 700. The hook draws the card again when
  // the window changes size.
  const { height } = useWindowDimensions();
  return (
    <PopupWindow
      label={notice.title}
      onClose={onDismiss}
      style={[styles.card, { maxHeight: Math.min(height * 0.84, 700) }]}
    >
      <View style={styles.header}>
        <Text style={[styles.kicker, styles.headerKicker]}>{notice.kicker}</Text>
        <OrvaSignButton sign="×" label={t('authBenefits.close')} onPress={onDismiss} />
      </View>
      <Text role="heading" style={styles.title}>
        {notice.title}
      </Text>
      <ScrollView keyboardShouldPersistTaps="handled" style={styles.bodyArea}>
        <Text style={styles.body}>{notice.body}</Text>
      </ScrollView>
    </PopupWindow>
  );
}

const ONBOARDING = '#FB923C';

/**
 * `bodyArea` is as high as its text but may shrink, so in a card at its height limit the text
 * scrolls while the heading stays in view. The two buttons share a row when 130 + 10 + 130 = 270
 * fits, and otherwise wrap and fill a row each.
 */
const styles = StyleSheet.create({
  card: { gap: 10, overflow: 'hidden' },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, marginTop: -6 },
  headerKicker: { flex: 1, color: ONBOARDING },
  kicker: { fontSize: 14, lineHeight: 18, fontWeight: '800' },
  title: { color: orvaTheme.text, fontSize: 22, lineHeight: 28, fontWeight: '800' },
  amount: { color: orvaTheme.accentStrong, fontSize: 34, lineHeight: 42, fontWeight: '900' },
  bodyArea: { flexGrow: 0, flexShrink: 1 },
  body: { color: orvaTheme.textSoft, fontSize: 16, lineHeight: 23 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 8 },
  button: { flexGrow: 1, flexBasis: 130 },
});
