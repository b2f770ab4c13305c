import type { ReactNode, Ref } from 'react';
import {
  ActivityIndicator,
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextInput,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { orvaColors } from '../shop/design_tokens';
import { s } from '../shop/kit_styles';
import { OrvaBrand } from '../shop/orva_brand';
import { OrvaText, OrvaTextInput } from '../shop/orva_text';

// The sign-in controls as the marketplace edition draws them. The kit's look wins over a caller's style.

const BRAND = 'ORVA Kelvo';

export function Scaffold({ title = '', children }: { title?: string; children: ReactNode }) {
  return (
    <SafeAreaView style={s.page}>
      <View style={styles.fill}>
        <View style={styles.brand}>
          <OrvaBrand app="buyer" />
        </View>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.body}>
          {title !== '' && title !== BRAND && <Title style={s.title}>{title}</Title>}
          {children}
        </ScrollView>
      </View>
    </SafeAreaView>
  );
}

export function Panel({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  return <View style={[style, s.card]}>{children}</View>;
}

export function Title({ style, children }: { style?: StyleProp<TextStyle>; children: string }) {
  return (
    <OrvaText role="heading" style={[s.heading, style]}>
      {children}
    </OrvaText>
  );
}

export function Copy({ tone, children }: { tone?: 'muted' | 'error'; children: string }) {
  return (
    <OrvaText aria-live={tone === 'error' ? 'polite' : undefined} style={tone === 'muted' ? s.muted : s.text}>
      {children}
    </OrvaText>
  );
}

export function Input({
  lead,
  style,
  ...input
}: TextInputProps & { ref?: Ref<TextInput> /** Shown before the text, no part of it. */; lead?: string }) {
  return (
    <View style={styles.inputRow}>
      {lead && <OrvaText style={s.text}>{lead}</OrvaText>}
      <OrvaTextInput
        aria-label={input.placeholder}
        placeholderTextColor={orvaColors.muted}
        selectionColor={orvaColors.text}
        {...input}
        style={[style, s.input, styles.fill]}
      />
    </View>
  );
}

export function Button({
  label,
  onPress,
  disabled = false,
  loading = false,
  variant = 'secondary',
}: {
  label: string;
  onPress: () => void;
  disabled?: boolean;
  loading?: boolean;
  variant?: 'primary' | 'secondary' | 'danger';
}) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-busy={loading}
      disabled={disabled}
      onPress={onPress}
      style={[s.button, styles.button, variant !== 'primary' && s.secondary, disabled && styles.disabled]}
    >
      {loading && <ActivityIndicator size="small" color={orvaColors.text} aria-hidden />}
      <OrvaText style={s.buttonText}>{label}</OrvaText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, minWidth: 0 },
  brand: { marginHorizontal: 16, marginTop: 8 },
  body: { flexGrow: 1, gap: 12, width: '100%', maxWidth: 520, alignSelf: 'center', padding: 20 },
  inputRow: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  button: { flexDirection: 'row', gap: 8 },
  disabled: { opacity: 0.4 },
});
