import { createContext } from 'react';

/** Asks the frame around the caller to scroll to its top. */
export const FrameScrollContext = createContext<() => void>(() => {});
