import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

/** Takes the focus, so that a keyboard can scroll it; being the prompt's first stop, it shows no ring. */
export function PromptScroll({ onLayout, children }: { onLayout: () => void; children: ReactNode }) {
  return (
    <ScrollView keyboardShouldPersistTaps="handled" onLayout={onLayout} tabIndex={0} style={styles.area}>
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ area: { outlineStyle: 'solid', outlineWidth: 0 } });
