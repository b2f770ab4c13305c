import { clock } from '../platform/clock';
import { phoneCrypto } from '../platform/crypto';
import { files } from '../platform/files';

/** Makes the folder when it is missing. False when something else lies under its name. */
export async function hasDirectory(directory: string): Promise<boolean> {
  const found = await files.info(directory);
  if (found.exists) return found.isDirectory;
  await files.makeDirectory(directory);
  return (await files.info(directory)).isDirectory;
}

/**
 * Written aside, read back, moved into place and read again: only what is proved on disk may be sent. False when a
 * reading isn't what was meant; a failure of the disk rejects. The caller keeps other writers of the path away.
 */
export async function writeProved(
  path: string,
  text: string,
  isMeant: (found: string) => boolean = (found) => found === text,
): Promise<boolean> {
  const temporary = `${path}.${clock.now()}-${phoneCrypto.uuidv4().replaceAll('-', '')}.tmp`;
  try {
    await files.writeText(temporary, text);
    if (!isMeant(await files.readText(temporary))) return false;
    await files.move(temporary, path);
    return isMeant(await files.readText(path));
  } finally {
    await files.remove(temporary).catch(() => undefined);
  }
}
