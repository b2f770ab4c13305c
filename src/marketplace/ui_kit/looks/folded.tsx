import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Closed, the content takes no room and is hidden from screen readers, but keeps what was typed into it. */
export function Folded({ open, children }: { open: boolean; children?: ReactNode }) {
  return (
    <View aria-hidden={!open} style={!open && styles.closed}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ closed: { display: 'none' } });
