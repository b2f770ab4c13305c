// biome-ignore-all lint/suspicious/noReactNativeDeepImports: there is no other way to its native properties.
import { PixelRatio, StyleSheet, Text, useWindowDimensions } from 'react-native';
import type { FittingTextProps } from './fitting_text.types';

type ViewConfigs = { get(name: 'RCTText'): { validAttributes: Record<string, true> } };

const USUAL_SIZE = 14;

/**
 * On Android text ignores `minimumFontScale` and shrinks until nobody can read it. What it heeds is a least size in pixels,
 * which React Native's component doesn't hand over unless it is told to.
 */
function handOverLeastSize(): void {
  require('react-native/Libraries/Text/TextNativeComponent.js');
  const configs = require('react-native/Libraries/Renderer/shims/ReactNativeViewConfigRegistry.js') as ViewConfigs;
  configs.get('RCTText').validAttributes.minimumFontSize = true;
}

handOverLeastSize();

export function FittingText({ smallest, lines = 1, ...text }: FittingTextProps) {
  const { fontScale } = useWindowDimensions();
  const scale = Math.min(fontScale, text.maxFontSizeMultiplier || Number.POSITIVE_INFINITY);
  const fullSize = (StyleSheet.flatten(text.style)?.fontSize ?? USUAL_SIZE) * scale;
  const least = { minimumFontSize: PixelRatio.getPixelSizeForLayoutSize(fullSize * smallest) };
  return <Text {...text} {...least} numberOfLines={lines} adjustsFontSizeToFit />;
}
