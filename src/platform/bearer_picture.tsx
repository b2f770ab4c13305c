import { Image } from 'react-native';
import type { BearerPictureProps } from './bearer_picture.types';

export function BearerPicture({ uri, token, ...image }: BearerPictureProps) {
  // Android takes the headers only from a list of sources.
  return <Image {...image} source={[token ? { uri, headers: { Authorization: `Bearer ${token}` } } : { uri }]} />;
}
