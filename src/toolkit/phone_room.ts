import { files } from '../platform/files';

/** Android counts what it keeps for itself as free, and on a full phone that is most of it. */
const ENOUGH_BYTES = 1_000_000_000;
const SPARE_BYTES = 300_000_000;

const freeBytes = () => files.freeBytes().catch(() => Number.POSITIVE_INFINITY);

export const isPhoneAlmostFull = async (): Promise<boolean> => (await freeBytes()) <= ENOUGH_BYTES;

/** Whether the phone could take so much more and still keep what is written in a day, such as an order. */
export const hasRoomToSpare = async (bytes: number): Promise<boolean> => (await freeBytes()) - bytes >= SPARE_BYTES;
