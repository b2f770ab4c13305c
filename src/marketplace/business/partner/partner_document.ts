import { files } from '../../../platform/files';
import { photoLibrary } from '../../../platform/photo_library';
import { scalePicture } from '../../../platform/picture_scaling';
import type { PictureType } from '../../../platform/picture_scaling.types';
import { LONGEST_PHOTO_TEXT } from '../../runtime/records/draft_forms';
import { base64Text } from '../../ui_kit/camera/photo_payload';

const QUALITY = 0.8;
const MOST_SCALINGS = 5;

const SIGNATURES: [PictureType, number[]][] = [
  ['image/png', [0x89, 0x50, 0x4e, 0x47]],
  ['image/jpeg', [0xff, 0xd8, 0xff]],
];

/** By its first bytes: Android's picker names the type of the original, not of the copy that it hands over. */
async function typeOf(uri: string): Promise<PictureType> {
  const head = await files.readBytes(uri, { position: 0, length: 4 });
  const known = SIGNATURES.find(([, signature]) => signature.every((byte, at) => head[at] === byte));
  if (!known) throw new Error('DOCUMENT_IMAGE_REQUIRED');
  return known[0];
}

/** The journal keeps the whole request, and takes no longer picture. */
async function fittingText(uri: string, type: PictureType): Promise<string> {
  let length = Math.ceil((await files.info(uri)).size / 3) * 4;
  if (length <= LONGEST_PHOTO_TEXT) return base64Text(await files.readBytes(uri));
  let factor = 1;
  for (let round = 0; round < MOST_SCALINGS; round += 1) {
    factor *= 0.9 * Math.sqrt(LONGEST_PHOTO_TEXT / length);
    const text = await scalePicture(uri, { factor, type, quality: QUALITY });
    if (text.length <= LONGEST_PHOTO_TEXT) return text;
    length = text.length;
  }
  throw new Error('DOCUMENT_IMAGE_REQUIRED');
}

/** Null when the person chooses none. */
export async function pickDocument(): Promise<{ media_type: PictureType; content_base64: string } | null> {
  if (!(await photoLibrary.requestPermission())) throw new Error('DOCUMENT_PERMISSION_REQUIRED');
  const picked = await photoLibrary.pickImage({ quality: QUALITY });
  if (!picked) return null;
  try {
    const media_type = await typeOf(picked.uri);
    return { media_type, content_base64: await fittingText(picked.uri, media_type) };
  } finally {
    // The picker's copy of a private document.
    await files.remove(picked.uri).catch(() => {});
  }
}
