/*
 * Lays out a modal page whose header and foot stay in place while the content between them
 * scrolls; closing is left to the caller through `onClose`.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Modal } from '../../../platform/tap_guard';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';

type Props = { label: string; header: ReactNode; foot: ReactNode; onClose(): void; children: ReactNode };

/** The whole screen for a code that is held out to somebody else. */
export function CodeWindow({ label, header, foot, onClose, children }: Props) {
  return (
    <Modal aria-label={label} animationType="fade" onRequestClose={onClose}>
      <SafeAreaView accessibilityViewIsModal style={kitStyles.page}>
        <View style={styles.edge}>{header}</View>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.body}>
          {children}
        </ScrollView>
        <View style={styles.edge}>{foot}</View>
      </SafeAreaView>
    </Modal>
  );
}

/**
 * `flexGrow` lets short content fill the free height, so that it can be centred; longer content
 * outgrows it and scrolls.
 */
const styles = StyleSheet.create({
  edge: { paddingHorizontal: 16, paddingVertical: 12 },
  body: { flexGrow: 1, justifyContent: 'center', gap: 16, padding: 16 },
});
