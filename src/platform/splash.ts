import type { Splash } from './splash.types';

const system = () => require('expo-splash-screen') as typeof import('expo-splash-screen');

export const splash: Splash = {
  keep: () =>
    void system()
      .preventAutoHideAsync()
      .catch(() => undefined),
  hide: () =>
    void system()
      .hideAsync()
      .catch(() => undefined),
};
