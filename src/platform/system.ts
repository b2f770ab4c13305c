import { AccessibilityInfo, BackHandler } from 'react-native';

import type { PhoneSystem } from './system.types';

export const phoneSystem: PhoneSystem = {
  exitApp: () => BackHandler.exitApp(),
  afterInteractions(task) {
    const handle = requestIdleCallback(task, { timeout: 1000 });
    return () => cancelIdleCallback(handle);
  },
  isReduceMotionEnabled: () => AccessibilityInfo.isReduceMotionEnabled(),
  onReduceMotionChange(listener) {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', listener);
    return () => subscription.remove();
  },
  announceForAccessibility: (text) => AccessibilityInfo.announceForAccessibility(text),
};
