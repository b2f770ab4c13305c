import { useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { useKeyboardHeight } from '../../visual_kit/above_keyboard';

/** While the soft keyboard is open, a greater shrink is its doing. */
const GREATEST_SHRINK = 96;

export function isStableHeightChange(height: number, accepted: number, isKeyboardOpen: boolean): boolean {
  if (!Number.isFinite(height) || height <= 0) return false;
  const isCovered = isKeyboardOpen && accepted - height > GREATEST_SHRINK;
  return !isCovered && Math.abs(height - accepted) >= 1;
}

/** The window's height, whatever the keyboard covers of it. */
export function useStableViewportHeight(): number {
  const { height } = useWindowDimensions();
  const isKeyboardOpen = useKeyboardHeight() > 0;
  const [accepted, setAccepted] = useState(height);
  if (!isStableHeightChange(height, accepted, isKeyboardOpen)) return accepted;
  setAccepted(height);
  return height;
}
