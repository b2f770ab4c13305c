import { type ReactElement, useEffect, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { shoppingStyles } from '../../shopping/shopping_styles';

/** What a catalogue shows above and below its tiles takes at least this much of the window. */
const AROUND = 360;
const ROW = 220;
/** Time enough for the first tiles' paint. */
const REST_AFTER_MS = 50;

/** A list's first tiles, as many as the screen holds, are painted before the rest. A page turned later comes whole. */
export function TileGrid({ children: tiles }: { children: ReactElement[] }) {
  const { height } = useWindowDimensions();
  const [isWhole, setWhole] = useState(false);
  const hasTiles = tiles.length > 0;
  useEffect(() => {
    if (!hasTiles) return;
    const timer = setTimeout(() => setWhole(true), REST_AFTER_MS);
    return () => clearTimeout(timer);
  }, [hasTiles]);
  const onScreen = 2 * Math.max(1, Math.ceil((height - AROUND) / ROW));
  return <View style={shoppingStyles.grid}>{isWhole ? tiles : tiles.slice(0, onScreen)}</View>;
}
