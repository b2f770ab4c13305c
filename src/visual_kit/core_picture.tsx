import { useSyncExternalStore } from 'react';
import { isCoreAddress } from '../core_api/addresses';
import { getAccessToken, subscribeAuthGeneration } from '../core_api/core_client';
import { BearerPicture } from '../platform/bearer_picture';
import type { BearerPictureProps } from '../platform/bearer_picture.types';

/**
 * A picture whose address the server names, or a file of the phone. `withBearer` sends the session along, but only to
 * the core API: anybody can write an address into a message.
 */
export function CorePicture({
  withBearer = false,
  ...picture
}: Omit<BearerPictureProps, 'token'> & { withBearer?: boolean }) {
  const token = useSyncExternalStore(subscribeAuthGeneration, getAccessToken);
  return <BearerPicture {...picture} token={withBearer && isCoreAddress(picture.uri) ? token : null} />;
}
