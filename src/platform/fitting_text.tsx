import { Text } from 'react-native';
import type { FittingTextProps } from './fitting_text.types';

export function FittingText({ smallest, ...text }: FittingTextProps) {
  return <Text {...text} numberOfLines={1} adjustsFontSizeToFit minimumFontScale={smallest} />;
}
