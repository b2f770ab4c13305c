import { StyleSheet } from 'react-native';
import { orvaTheme } from '../visual_kit/theme';

/** A message looks the same in the ride's chat and in a thread of the inbox. */
export const bubbles = StyleSheet.create({
  bubble: {
    maxWidth: '84%',
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: '#10222F',
  },
  own: { borderColor: orvaTheme.borderStrong, backgroundColor: '#0D2E20' },
  text: { color: orvaTheme.text, fontSize: 15, lineHeight: 21 },
});

/** The inbox and a thread: a header that stays, and under it a spinner or what scrolls. */
export const inboxLayout = StyleSheet.create({
  header: { width: '100%', maxWidth: 640, alignSelf: 'center', paddingHorizontal: 16, paddingTop: 16 },
  middle: { flex: 1, justifyContent: 'center' },
});
