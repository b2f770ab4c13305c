import { createContext } from 'react';
import type { View } from 'react-native';

/** Asks the frame around the caller to scroll to its top. */
export const FrameScrollContext = createContext<() => void>(() => {});

/** Asks it to scroll to a box, unless all of the box is in sight. */
export const FrameRevealContext = createContext<(box: View | null) => void>(() => {});
