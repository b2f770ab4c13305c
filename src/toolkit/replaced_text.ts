import { files } from '../platform/files';

const unfinished = (path: string) => `${path}.tmp`;

/**
 * Written aside and moved: a full phone empties the file that it has no room to write, and that isn't the one which is
 * there. The caller keeps other writers of the path away.
 */
export async function replaceText(path: string, text: string): Promise<void> {
  try {
    await files.writeText(unfinished(path), text);
    await files.move(unfinished(path), path);
  } catch (failure) {
    await files.remove(unfinished(path)).catch(() => undefined);
    throw failure;
  }
}

/** Also what a killed process left beside it. */
export async function removeText(path: string): Promise<void> {
  await Promise.all([files.remove(path), files.remove(unfinished(path))]);
}
