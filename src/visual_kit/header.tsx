import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../localisation/language_preference';
import { OrvaSignButton } from './button';
import { orvaText } from './text_styles';
import { orvaTheme } from './theme';

/** The top of a page. `onBack` puts "‹" before the title, `onClose` "×" after it; children stand at the end. */
export function OrvaHeader({
  eyebrow,
  title,
  subtitle,
  subtitleLines,
  onBack,
  onClose,
  exitLabel,
  centred = false,
  children,
}: {
  eyebrow?: string;
  title: string;
  subtitle?: string;
  subtitleLines?: number;
  onBack?: () => void;
  onClose?: () => void;
  /** What a screen reader calls the way out, when not "Back" or "Close". */
  exitLabel?: string;
  /** For a title that has only "‹" beside it. */
  centred?: boolean;
  children?: ReactNode;
}) {
  const { t } = useLanguagePreference();
  return (
    <View style={styles.header}>
      {onBack && <OrvaSignButton sign="‹" label={exitLabel ?? t('auth.back')} onPress={onBack} />}
      <View style={[styles.texts, centred && styles.centred]}>
        {eyebrow ? <Text style={[orvaText.label, styles.eyebrow]}>{eyebrow}</Text> : null}
        <Text role="heading" maxFontSizeMultiplier={1.3} style={[styles.title, centred && styles.centredTitle]}>
          {title}
        </Text>
        {subtitle ? (
          <Text numberOfLines={subtitleLines} style={orvaText.detail}>
            {subtitle}
          </Text>
        ) : null}
      </View>
      {children}
      {onClose && <OrvaSignButton sign="×" label={exitLabel ?? t('home.close')} onPress={onClose} />}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'flex-start', gap: 12, marginBottom: 4 },
  texts: { flex: 1, minHeight: 44, justifyContent: 'center', gap: 2 },
  centred: { marginRight: 56 },
  centredTitle: { textAlign: 'center' },
  eyebrow: { color: orvaTheme.accent },
  title: { color: orvaTheme.text, fontSize: 22, lineHeight: 27, fontWeight: '900' },
});
