/**
 * Packs bring all their glyphs, so there is nothing to repair.
 * @public
 */
export const ORVA_TJ_GLYPHS: readonly string[] = Object.freeze([]);

/** Before a pack's style is read. */
export async function repairInstalledOrvaGlyphs(_countryCode: string, _version: string): Promise<void> {}

/** The same on demand; tells which glyphs were mended. @public */
export const repairMissingTjGlyphs = async (): Promise<string[]> => [];
