/*
 * Draws what lies around the app on the simulated phone, from state that is kept in
 * `simulatedPhone` and not in React. `PhoneScreens` subscribes to the covering screen, the notes
 * and the keyboard's height, and draws a layer only while there is something to show in it.
 * Presses go the other way: they call the phone's own methods, and the picture follows once the
 * stores tell their subscribers. A covering screen is either the settings or one large button that
 * brings the app back.
 */
import { use, useSyncExternalStore } from 'react';
import { Modal, Pressable, StyleSheet, Switch, Text, View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import type { CoveringScreen } from './app.web';
import { simulatedPhone } from './phone.web';

const { app, keyboard, notes, permissions, position } = simulatedPhone;

/** What a real phone shows beside the app: its home screen, its settings, the keyboard and the notes at the top. */
export function PhoneScreens() {
  // The functions are handed over without their object, so none of them may rely on `this`. The
  // third argument is the snapshot for server rendering and is the same here.
  const cover = useSyncExternalStore(app.subscribeCover, app.cover, app.cover);
  // React compares snapshots by identity, so `notes.current` has to return the same array until
  // the notes change. A new array on each call would render without end.
  const shown = useSyncExternalStore(notes.subscribe, notes.current, notes.current);
  // A height of 0 means no keyboard, and then nothing is drawn for the bar either. With a height
  // of 300 and a bottom inset of 24 the drawn box is 324 high.
  const keyboardHeight = useSyncExternalStore(keyboard.subscribe, keyboard.height, keyboard.height);
  // The bar of buttons lies below the keys, and Android leaves it out of the keyboard's height.
  const barHeight = use(SafeAreaInsetsContext)?.bottom ?? 0;
  // The keyboard and the notes stand beside the modal, not in it, so they stay visible while a
  // cover is up. `box-none` lets touches between the notes through to what lies below.
  return (
    <>
      {keyboardHeight > 0 && (
        <View testID="keyboard" style={[styles.keyboard, { height: keyboardHeight + barHeight }]} />
      )}
      {cover && (
        <Modal visible animationType="none" onRequestClose={app.leaveSettings} aria-label="The phone">
          <View style={styles.screen}>{isSettings(cover) ? <Settings /> : <OutsideTheApp cover={cover} />}</View>
        </Modal>
      )}
      {shown.length > 0 && (
        <View style={styles.notes} pointerEvents="box-none" aria-live="polite">
          {shown.map((note) => (
            <Pressable key={note.id} role="button" style={styles.note} onPress={() => notes.press(note)}>
              <Text style={styles.noteTitle}>{note.title}</Text>
              {note.text !== '' && <Text style={styles.text}>{note.text}</Text>}
            </Pressable>
          ))}
        </View>
      )}
    </>
  );
}

/**
 * A new kind of covering screen falls through to `OutsideTheApp` unless it is named here.
 */
const isSettings = (cover: CoveringScreen) => cover === 'location_settings' || cover === 'app_settings';

/**
 * Only 'closed' has a heading of its own; another cover that gets here reads as the background.
 */
function OutsideTheApp({ cover }: { cover: CoveringScreen }) {
  return (
    <Pressable role="button" style={styles.home} onPress={app.foreground}>
      <Text style={styles.heading}>{cover === 'closed' ? 'The app is closed' : 'The app is in the background'}</Text>
      <Text style={styles.text}>Tap to open it</Text>
    </Pressable>
  );
}

/**
 * The switches keep no state of their own. They read the phone's stores and write to them, so a
 * change made from elsewhere shows here too.
 */
function Settings() {
  // Reduced to a boolean, so that React compares plain values. A status other than 'granted' shows
  // as off.
  const permission = () => permissions.get('location').status === 'granted';
  const services = useSyncExternalStore(position.subscribe, position.servicesEnabled, position.servicesEnabled);
  const permitted = useSyncExternalStore(permissions.subscribe, permission, permission);
  // The store holds the opposite of what the switch says, so the value is negated both ways:
  // switching precise on sets `approximate` to false.
  const approximate = useSyncExternalStore(position.subscribe, position.isApproximate, position.isApproximate);
  return (
    <View style={styles.settings}>
      <Text role="heading" style={styles.heading}>
        Phone settings
      </Text>
      <Choice label="Location" value={services} onChange={position.setServices} />
      <Choice
        label="App may use location"
        value={permitted}
        onChange={(allowed) => (allowed ? permissions.allow('location') : permissions.refuse('location'))}
      />
      <Choice
        label="Use precise location"
        value={!approximate}
        onChange={(precise) => position.set({ approximate: !precise })}
      />
      <Pressable role="button" style={styles.note} onPress={app.foreground}>
        <Text style={styles.noteTitle}>Back to the app</Text>
      </Pressable>
    </View>
  );
}

/**
 * The switch moves only when the parent passes a new `value`. The label is given twice because the
 * text beside the switch is not tied to it for a screen reader.
 */
function Choice({ label, value, onChange }: { label: string; value: boolean; onChange: (value: boolean) => void }) {
  return (
    <View style={styles.choice}>
      <Text style={styles.text}>{label}</Text>
      <Switch aria-label={label} value={value} onValueChange={onChange} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#16181c' },
  home: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: 24 },
  settings: { gap: 16, padding: 24, paddingTop: 48 },
  heading: { color: '#ffffff', fontSize: 20, fontWeight: '500' },
  text: { color: 'rgba(255, 255, 255, 0.8)', fontSize: 15 },
  choice: { minHeight: 48, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  keyboard: { position: 'absolute', zIndex: 10000, left: 0, right: 0, bottom: 0, backgroundColor: '#303439' },
  // Above the modal windows, which react-native-web puts at 9999.
  notes: { position: 'absolute', zIndex: 10000, top: 0, left: 0, right: 0, gap: 8, padding: 12 },
  note: { minHeight: 48, justifyContent: 'center', gap: 2, padding: 14, borderRadius: 14, backgroundColor: '#303439' },
  noteTitle: { color: '#ffffff', fontSize: 15, fontWeight: '600' },
});
