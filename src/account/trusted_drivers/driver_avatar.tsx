/*
 * Draws a driver's round picture as layers in one box: an initial or a person icon, the photo
 * above it, and a grey film on top when greyed. The box is hidden from screen readers, so the text
 * beside it has to name the driver.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { StyleSheet, Text, View } from 'react-native';
import { CorePicture } from '../../visual_kit/core_picture';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';

/** The placeholder stays under the picture, and so shows while that loads or when it can't. */
export function DriverAvatar({ uri, initial, greyed }: { uri: string | null; initial?: string; greyed?: boolean }) {
  // An empty initial counts as none and gives the icon. Later children lie above earlier ones, so
  // the film must stay last to cover the photo.
  return (
    <View aria-hidden style={[styles.avatar, greyed && styles.dimmed]}>
      {initial ? (
        <Text allowFontScaling={false} style={orvaText.section}>
          {initial}
        </Text>
      ) : (
        <MaterialIcons name="person" size={28} color={orvaTheme.textSecondary} />
      )}
      {uri !== null && <CorePicture uri={uri} style={StyleSheet.absoluteFill} />}
      {greyed && <View style={[StyleSheet.absoluteFill, styles.grey]} />}
    </View>
  );
}

/**
 * Half of 48 is 24, which makes the box a circle, and overflow clips the photo and the film to it.
 */
const styles = StyleSheet.create({
  avatar: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 24,
    backgroundColor: orvaTheme.surfacePressed,
  },
  dimmed: { opacity: 0.6, filter: 'grayscale(1)' },
  grey: { backgroundColor: 'rgba(102, 116, 135, 0.45)' },
});
