import { useSyncExternalStore } from 'react';
import { Modal, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import type { SimulatedDialog } from './browser_phone/dialogs.web';
import { simulatedPhone } from './browser_phone/phone.web';
import { PhoneScreens } from './browser_phone/screens.web';
import type { ShowAlert } from './dialogs.types';

const { dialogs } = simulatedPhone;

export const showAlert: ShowAlert = dialogs.show;

/** Draws the system's dialogs, and the phone's own screens where they cover the app. Stands once, in the root. */
export function DialogHost() {
  const dialog = useSyncExternalStore(dialogs.subscribe, dialogs.current, dialogs.current);
  return (
    <>
      {dialog && <AlertDialog dialog={dialog} />}
      <PhoneScreens />
    </>
  );
}

function AlertDialog({ dialog }: { dialog: SimulatedDialog }) {
  return (
    <Modal
      transparent
      visible
      animationType="none"
      onRequestClose={dialogs.cancel}
      aria-label={dialog.title || dialog.message}
    >
      <Pressable
        accessible={false}
        focusable={false}
        style={[StyleSheet.absoluteFill, styles.shade]}
        onPress={dialogs.cancel}
      />
      <View style={styles.place} pointerEvents="box-none">
        <View accessible role="alertdialog" aria-label={dialog.title || dialog.message} style={styles.card}>
          {dialog.title !== '' && (
            <Text role="heading" style={styles.title}>
              {dialog.title}
            </Text>
          )}
          {dialog.message !== '' && (
            <ScrollView style={styles.messageArea}>
              <Text style={styles.message}>{dialog.message}</Text>
            </ScrollView>
          )}
          <View style={styles.buttons}>
            {dialog.buttons.map((button) => (
              <Pressable
                key={button.text}
                role="button"
                style={({ pressed }) => [styles.button, pressed && styles.pressed]}
                onPress={() => dialogs.press(button)}
              >
                <Text style={styles.buttonText}>{button.text}</Text>
              </Pressable>
            ))}
          </View>
        </View>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  shade: { backgroundColor: 'rgba(0, 0, 0, 0.6)' },
  place: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '90%',
    paddingTop: 22,
    borderRadius: 4,
    backgroundColor: '#424242',
    boxShadow: '0 11px 24px rgba(0, 0, 0, 0.5)',
  },
  title: { paddingHorizontal: 24, paddingBottom: 12, color: '#ffffff', fontSize: 20, fontWeight: '500' },
  messageArea: { flexGrow: 0, flexShrink: 1, paddingHorizontal: 24 },
  message: { paddingBottom: 8, color: 'rgba(255, 255, 255, 0.8)', fontSize: 16, lineHeight: 23 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', padding: 8 },
  button: { minWidth: 64, minHeight: 48, justifyContent: 'center', paddingHorizontal: 12, borderRadius: 4 },
  pressed: { backgroundColor: 'rgba(255, 255, 255, 0.14)' },
  buttonText: { color: '#80cbc4', fontSize: 14, fontWeight: '500', textAlign: 'center', letterSpacing: 0.6 },
});
