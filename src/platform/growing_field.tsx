import { TextInput, type TextInputProps } from 'react-native';

/** A text field of one line that grows with its text, up to the `maxHeight` of its style. */
export function GrowingField(field: TextInputProps) {
  return <TextInput {...field} multiline />;
}
