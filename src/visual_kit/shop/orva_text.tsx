import { createContext, type Ref, useContext } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, type TextProps, type TextStyle } from 'react-native';
import { orvaColors, orvaFont } from './design_tokens';

const OrvaWeightContext = createContext<TextStyle['fontWeight']>('400');

const face = (weight: TextStyle['fontWeight']) => styles[orvaFont(weight)];

/** A marketplace text; one inside another takes its weight. */
export function OrvaText({ style, ...text }: TextProps & { ref?: Ref<Text> }) {
  const inherited = useContext(OrvaWeightContext);
  const weight = StyleSheet.flatten(style)?.fontWeight ?? inherited;
  const drawn = <Text {...text} style={[styles.text, style, face(weight)]} />;
  // Most texts hold nothing that could take their weight, and a page has hundreds.
  if (typeof text.children === 'string') return drawn;
  return <OrvaWeightContext value={weight}>{drawn}</OrvaWeightContext>;
}

export function OrvaTextInput({ style, ...input }: TextInputProps & { ref?: Ref<TextInput> }) {
  return <TextInput {...input} style={[style, face(StyleSheet.flatten(style)?.fontWeight)]} />;
}

const styles = StyleSheet.create({
  text: { color: orvaColors.text },
  NotoSansRegular: { fontFamily: 'NotoSansRegular', fontWeight: 'normal' },
  NotoSansMedium: { fontFamily: 'NotoSansMedium', fontWeight: 'normal' },
  NotoSansSemiBold: { fontFamily: 'NotoSansSemiBold', fontWeight: 'normal' },
  NotoSansBold: { fontFamily: 'NotoSansBold', fontWeight: 'normal' },
});
