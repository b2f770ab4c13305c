import { View } from 'react-native';
import Svg, { Circle, Path, Text } from 'react-native-svg';
import { orvaColors, orvaFont } from './design_tokens';

export const orvaBrands = {
  buyer: { word: 'Kelvo', wordWidth: 50 },
  business: { word: 'Business', wordWidth: 76 },
  work: { word: 'Work', wordWidth: 48 },
  admin: { word: 'Kelvo Admin', wordWidth: 108 },
};

const LETTERS_WIDTH = 94;

/** The wordmark of one app of the family, fitted into its box. */
export function OrvaBrand({
  app,
  width = 142,
  height = 34,
}: {
  app: keyof typeof orvaBrands;
  width?: number;
  height?: number;
}) {
  const { word, wordWidth } = orvaBrands[app];
  return (
    <View accessible role="img" aria-label={`ORVA ${word}`}>
      <Svg width={width} height={height} viewBox={`0 0 ${LETTERS_WIDTH + wordWidth} 34`} preserveAspectRatio="xMinYMid">
        <Circle cx={12} cy={17} r={9} fill={orvaColors.accent} stroke={orvaColors.text} strokeWidth={4} />
        <Path
          d="M29 26V8h7a5 5 0 0 1 0 10h-7m7 0 6 8M47 8l8 18 8-18M67 26l9-18 9 18m-15-5h12"
          fill="none"
          stroke={orvaColors.text}
          strokeWidth={4}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
        <Text x={LETTERS_WIDTH} y={24} fontSize={17} fontFamily={orvaFont(600)} fill={orvaColors.text}>
          {word}
        </Text>
      </Svg>
    </View>
  );
}
