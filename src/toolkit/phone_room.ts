import { files } from '../platform/files';

/** Android counts what it keeps for itself as free, and on a full phone that is most of it. */
const ENOUGH_BYTES = 1_000_000_000;

export const isPhoneAlmostFull = (): Promise<boolean> =>
  files.freeBytes().then(
    (free) => free <= ENOUGH_BYTES,
    () => false,
  );
