import type { Haptics } from './haptics.types';

const system = () => require('expo-haptics') as typeof import('expo-haptics');
const ignore = () => {};

export const haptics: Haptics = {
  selection: () => void system().selectionAsync().catch(ignore),
  impact: (strength) => void system().impactAsync(system().ImpactFeedbackStyle[styles[strength]]).catch(ignore),
  notification: (kind) => void system().notificationAsync(system().NotificationFeedbackType[kinds[kind]]).catch(ignore),
};

const styles = { light: 'Light', medium: 'Medium', heavy: 'Heavy' } as const;
const kinds = { success: 'Success', warning: 'Warning', error: 'Error' } as const;
