import { Text } from 'react-native';
import type { FittingTextProps } from './fitting_text.types';

export function FittingText({ smallest, lines = 1, ...text }: FittingTextProps) {
  return <Text {...text} numberOfLines={lines} adjustsFontSizeToFit minimumFontScale={smallest} />;
}
