/*
 * Shows a card in a modal above the open screen, with a shade behind it and room made for the
 * keyboard. The window holds no open state: it reports through `onClose`, and the parent closes it
 * by no longer rendering it.
 */
import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Modal } from '../platform/tap_guard';
import { useIsSplashUp } from '../toolkit/screen/splash_cover';
import { AboveKeyboard } from './above_keyboard';
import { orvaTheme } from './theme';

/** A card over whatever screen is open. The back button closes it, a touch beside it only on request. */
export function PopupWindow({
  label,
  onClose,
  closesOnTouchBeside = false,
  style,
  children,
}: {
  label: string;
  onClose: () => void;
  closesOnTouchBeside?: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}) {
  // The shade comes before the card, so the card lies above it and touches on the card don't reach
  // it. When disabled, the shade still covers the screen but closes nothing.
  return (
    <Modal
      aria-label={label}
      transparent
      // It would lie above the splash picture, too.
      visible={!useIsSplashUp()}
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
    >
      <AboveKeyboard>
        <View style={styles.place}>
          <Pressable
            style={styles.shade}
            disabled={!closesOnTouchBeside}
            onPress={onClose}
            accessible={false}
            focusable={false}
            aria-hidden
          />
          <View style={[styles.card, style]}>{children}</View>
        </View>
      </AboveKeyboard>
    </Modal>
  );
}

/**
 * On a screen 360 wide the padding leaves the card 320; wider screens stop it at 430.
 */
const styles = StyleSheet.create({
  place: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
  shade: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(1, 5, 10, 0.78)' },
  card: {
    width: '100%',
    maxWidth: 430,
    maxHeight: '90%',
    padding: 20,
    borderRadius: orvaTheme.radius.lg,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceWindow,
    ...orvaTheme.shadow.card,
  },
});
