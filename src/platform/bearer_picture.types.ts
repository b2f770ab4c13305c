import type { ImageProps } from 'react-native';

/** A picture from the network or from a file of the phone. A token goes along as a bearer header, to any address. */
export type BearerPictureProps = Pick<ImageProps, 'style' | 'resizeMode' | 'accessibilityLabel' | 'testID'> & {
  uri: string;
  token: string | null;
  onError?: () => void;
};
