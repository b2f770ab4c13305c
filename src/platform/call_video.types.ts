import type { CallStream } from './call_media.types';

/** Fills its parent with a stream's picture. The own one is mirrored and lies above the other side's. */
export type CallVideoProps = { stream: CallStream; isOwn?: boolean };
