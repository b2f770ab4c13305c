/** Registers a font file of the app's assets under the name that `fontFamily` uses. Rejects when it can't be read. */
export async function loadFont(family: string, file: number): Promise<void> {
  const { loadAsync } = require('expo-font') as typeof import('expo-font');
  await loadAsync({ [family]: file });
}
