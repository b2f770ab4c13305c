import type { Splash } from './splash.types';

/** The page draws the picture itself, before the app is loaded. */
export const splash: Splash = {
  keep() {},
  hide: () => globalThis.document?.getElementById('splash')?.remove(),
};
