import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

/** A greater shrink is the soft keyboard opening. */
const GREATEST_SHRINK = 96;

export function isStableHeightChange(height: number, accepted: number): boolean {
  if (!Number.isFinite(height) || height <= 0) return false;
  return accepted - height <= GREATEST_SHRINK && Math.abs(height - accepted) >= 1;
}

/** The window's height, whatever the keyboard covers of it. */
export function useStableViewportHeight(): number {
  const { height } = useWindowDimensions();
  const [accepted, setAccepted] = useState(height);
  if (!isStableHeightChange(height, accepted)) return accepted;
  setAccepted(height);
  return height;
}
