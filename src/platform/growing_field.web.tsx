import { TextInput, type TextInputProps, type TextStyle } from 'react-native';

/** A page's field has two lines, whatever stands in it, unless it is told otherwise. */
const asHighAsItsText = { fieldSizing: 'content' } as TextStyle;

export function GrowingField({ style, ...field }: TextInputProps) {
  return <TextInput {...field} multiline numberOfLines={1} style={[asHighAsItsText, style]} />;
}
