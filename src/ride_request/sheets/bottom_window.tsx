import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Modal } from '../../platform/tap_guard';
import { AboveKeyboard } from '../../visual_kit/above_keyboard';
import { orvaTheme } from '../../visual_kit/theme';

/** A window of the sheet: a card at the bottom of a dimmed screen. */
export function BottomWindow({
  visible,
  title,
  subtitle,
  closeLabel,
  onClose,
  children,
}: {
  visible: boolean;
  title: string;
  subtitle?: string;
  closeLabel: string;
  onClose: () => void;
  children: ReactNode;
}) {
  const insets = useSafeAreaInsets();
  return (
    <Modal
      aria-label={title}
      transparent
      visible={visible}
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
    >
      <AboveKeyboard>
        <View style={styles.shade}>
          <View role="dialog" aria-modal aria-label={title} style={styles.card}>
            <View style={styles.header}>
              <View style={styles.titles}>
                <Text role="heading" style={styles.title}>
                  {title}
                </Text>
                {subtitle && <Text style={styles.subtitle}>{subtitle}</Text>}
              </View>
              <Pressable
                role="button"
                aria-label={closeLabel}
                onPress={onClose}
                style={({ pressed }) => [styles.close, pressed && styles.pressed]}
              >
                <MaterialIcons name="close" size={22} color={orvaTheme.text} aria-hidden />
              </Pressable>
            </View>
            <ScrollView
              keyboardShouldPersistTaps="handled"
              contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + 16 }]}
            >
              {children}
            </ScrollView>
          </View>
        </View>
      </AboveKeyboard>
    </Modal>
  );
}

const styles = StyleSheet.create({
  shade: { flex: 1, justifyContent: 'flex-end', backgroundColor: 'rgba(1, 5, 10, 0.72)' },
  card: {
    maxHeight: '82%',
    borderTopLeftRadius: orvaTheme.radius.xl,
    borderTopRightRadius: orvaTheme.radius.xl,
    borderWidth: 1,
    borderBottomWidth: 0,
    borderColor: 'rgba(145, 160, 178, 0.26)',
    backgroundColor: orvaTheme.surfaceWindow,
  },
  header: { flexDirection: 'row', alignItems: 'flex-start', gap: 8, paddingTop: 16, paddingLeft: 16, paddingRight: 8 },
  titles: { flex: 1, gap: 4, paddingTop: 8 },
  title: { color: orvaTheme.text, fontSize: 19, lineHeight: 25, fontWeight: '800' },
  subtitle: { color: orvaTheme.textSecondary, fontSize: 14, lineHeight: 19 },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  pressed: { opacity: 0.6 },
  content: { gap: 10, paddingHorizontal: 16, paddingTop: 14 },
});
