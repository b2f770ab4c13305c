import { Image } from 'react-native';
import type { BearerPictureProps } from './bearer_picture.types';

export function BearerPicture({ uri, token, ...image }: BearerPictureProps) {
  // Android takes the headers only from a list of sources.
  const source = [token ? { uri, headers: { Authorization: `Bearer ${token}` } } : { uri }];
  // Unasked it decodes a picture of the network whole: each photo in a chat takes fifty megabytes.
  return <Image {...image} source={source} resizeMethod="resize" />;
}
