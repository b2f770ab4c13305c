/*
 * Gathers four design pictures under fixed keys; the `require` paths are written out in full
 * because the bundler has to resolve them while building.
 */
import type { ImageSourcePropType } from 'react-native';

export const orvaAssets = {
  bonusGiftOrb: require('../../assets/design/orva-passenger-v2/bonus-gift-orb.png') as ImageSourcePropType,
  emptyRides: require('../../assets/design/orva-passenger-v2/empty-rides.png') as ImageSourcePropType,
  emptyMessages: require('../../assets/design/orva-passenger-v2/empty-messages.png') as ImageSourcePropType,
  emptySavedPlaces: require('../../assets/design/orva-passenger-v2/empty-saved-places.png') as ImageSourcePropType,
} as const;
