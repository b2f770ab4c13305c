import { Keyboard } from 'react-native';

import type { KeyboardEvents } from './keyboard.types';

export const keyboard: KeyboardEvents = {
  dismiss: () => Keyboard.dismiss(),
  height: () => Keyboard.metrics()?.height ?? 0,
  subscribe(listener) {
    const subscriptions = [
      Keyboard.addListener('keyboardDidShow', (event) => listener(event.endCoordinates.height)),
      Keyboard.addListener('keyboardDidHide', () => listener(0)),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  },
};
