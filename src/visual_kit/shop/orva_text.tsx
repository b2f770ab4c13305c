import { createContext, useContext } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, type TextProps, type TextStyle } from 'react-native';
import { orvaColors } from './design_tokens';

const OrvaWeightContext = createContext<TextStyle['fontWeight']>('400');

/** A marketplace text; one inside another takes its weight. */
export function OrvaText({ style, ...text }: TextProps) {
  const inherited = useContext(OrvaWeightContext);
  const fontWeight = StyleSheet.flatten(style)?.fontWeight ?? inherited;
  return (
    <OrvaWeightContext value={fontWeight}>
      <Text {...text} style={[{ color: orvaColors.text }, style, { fontWeight }]} />
    </OrvaWeightContext>
  );
}

export function OrvaTextInput(input: TextInputProps & { ref?: React.Ref<TextInput> }) {
  return <TextInput {...input} />;
}
