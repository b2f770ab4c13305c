import { useEffect, useRef } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { OrvaButton } from '../../visual_kit/button';
import { PopupWindow } from '../../visual_kit/popup_window';
import { orvaTheme } from '../../visual_kit/theme';

export type ReservationPopup = { key: string; title: string; message: string; requiresAcknowledgement: boolean };

const SHOWN_MS = 6000;

export function ReservationRealtimePopup({
  popup,
  onDismiss,
}: {
  popup: ReservationPopup | null;
  onDismiss: () => void;
}) {
  const dismiss = useRef(onDismiss);
  useEffect(() => {
    dismiss.current = onDismiss;
  }, [onDismiss]);

  const key = popup?.key;
  const leavesByItself = popup?.requiresAcknowledgement === false;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each popup has its full time.
  useEffect(() => {
    if (!leavesByItself) return;
    const timer = setTimeout(() => dismiss.current(), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [key, leavesByItself]);

  if (!popup) return null;
  return (
    <PopupWindow label={popup.title} onClose={onDismiss} style={styles.card}>
      <Text role="heading" style={styles.title}>
        {popup.title}
      </Text>
      <ScrollView keyboardShouldPersistTaps="handled" style={styles.messageArea}>
        <Text style={styles.message}>{popup.message}</Text>
      </ScrollView>
      <OrvaButton label="OK" onPress={onDismiss} />
    </PopupWindow>
  );
}

const styles = StyleSheet.create({
  card: { maxWidth: 380, gap: 12 },
  title: { color: orvaTheme.text, fontSize: 20, lineHeight: 26, fontWeight: '800' },
  messageArea: { flexGrow: 0, flexShrink: 1, marginBottom: 6 },
  message: { color: orvaTheme.textSoft, fontSize: 16, lineHeight: 23 },
});
