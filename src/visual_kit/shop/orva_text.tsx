import { createContext, type Ref, useContext } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, type TextProps, type TextStyle } from 'react-native';
import { orvaColors, orvaFont } from './design_tokens';

const OrvaWeightContext = createContext<TextStyle['fontWeight']>('400');

const face = (weight: TextStyle['fontWeight']): TextStyle => ({ fontFamily: orvaFont(weight), fontWeight: 'normal' });

/** A marketplace text; one inside another takes its weight. */
export function OrvaText({ style, ...text }: TextProps & { ref?: Ref<Text> }) {
  const inherited = useContext(OrvaWeightContext);
  const weight = StyleSheet.flatten(style)?.fontWeight ?? inherited;
  return (
    <OrvaWeightContext value={weight}>
      <Text {...text} style={[{ color: orvaColors.text }, style, face(weight)]} />
    </OrvaWeightContext>
  );
}

export function OrvaTextInput({ style, ...input }: TextInputProps & { ref?: Ref<TextInput> }) {
  return <TextInput {...input} style={[style, face(StyleSheet.flatten(style)?.fontWeight)]} />;
}
