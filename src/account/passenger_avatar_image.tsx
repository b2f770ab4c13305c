/*
 * Draws a passenger's avatar, either as a picture or as letters in a circle. The picture's address
 * goes through useAvatarPicture, which yields the source to draw, a failed flag and a retry. An
 * empty box of the final size stands in until a source is there, so the surroundings do not shift.
 */
import { Image, Pressable, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../localisation/language_preference';
import { useAvatarPicture } from '../visual_kit/avatar_picture';
import { orvaTheme } from '../visual_kit/theme';

/** An avatar that the core API guards, or any other picture straight from its address. */
export function PassengerAvatarImage({
  uri,
  size,
  radius = size / 2,
  action,
}: {
  uri: string;
  size: number;
  /**
   * Half the size makes a circle, for example 32 for a size of 64; a smaller radius gives a
   * rounded square.
   */
  radius?: number;
  /** Makes the picture a button. */
  action?: { label: string; onPress: () => void };
}) {
  const { t } = useLanguagePreference();
  const { source, failed, retry } = useAvatarPicture(uri);
  const shape = { width: size, height: size, borderRadius: radius };
  // Checked before the action, so after a failure a tap retries the picture and the caller's
  // onPress is out of reach until the retry clears the flag.
  if (failed) {
    return (
      <Pressable role="button" aria-label={t('menu.tapToRetry')} onPress={retry} style={[styles.box, shape]}>
        <Text allowFontScaling={false} style={styles.retry}>
          ↻
        </Text>
      </Pressable>
    );
  }

  const picture = (
    <View aria-hidden style={[styles.box, shape]}>
      {source ? <Image testID="passenger-avatar" source={{ uri: source }} style={shape} /> : null}
    </View>
  );
  // The picture is hidden from screen readers, so the label of the action is what they announce.
  // Without an action the avatar is mere decoration.
  return action ? (
    <Pressable role="button" aria-label={action.label} onPress={action.onPress}>
      {picture}
    </Pressable>
  ) : (
    picture
  );
}

/** Stands where a passenger has no photo. */
export function AvatarLetters({ letters, size }: { letters: string; size: number }) {
  return (
    <View aria-hidden style={[styles.box, styles.lettered, { width: size, height: size, borderRadius: size / 2 }]}>
      <Text allowFontScaling={false} style={styles.letters}>
        {letters}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', backgroundColor: orvaTheme.surfacePressed },
  retry: { color: orvaTheme.text, fontSize: 24 },
  lettered: { borderWidth: 1, borderColor: orvaTheme.borderStrong },
  letters: { color: orvaTheme.accent, fontSize: 22, fontWeight: '900' },
});
