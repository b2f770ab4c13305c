// biome-ignore-all lint/suspicious/noReactNativeDeepImports: an interface can only be merged where it is declared.
import 'react-native/Libraries/Text/Text';

declare module 'react-native/Libraries/Text/Text' {
  interface TextProps {
    /** Android's `Text` drops it: write `accessibilityLiveRegion`, which the browser knows too. */
    'aria-live'?: undefined;
  }
}
