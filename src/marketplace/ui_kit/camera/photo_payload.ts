/*
 * Converts between bytes and Base64 and builds the checked payload of a camera photo, which
 * `evidenceUpload` then maps to upload fields. Invalid input throws an error whose message is a
 * code.
 */
import { kelvoProductionProfile } from '../../../core_api/edition_profile';

/**
 * 2 MiB, measured on the decoded bytes; the Base64 text is about a third longer.
 */
export const LARGEST_PHOTO_BYTES = 2_097_152;

export const CAMERA_PROVENANCE = kelvoProductionProfile() ? 'DEVICE_APP_CAMERA' : 'DEVICE_APP_CAMERA_DEV';

export type CameraPhotoPayload = {
  content_base64: string;
  /** Of the picture's bytes, not of their Base64 text. */
  sha256: string;
  capture_provenance: string;
  app_capture: { source: 'CURRENT_APP_CAMERA'; captured_at: string };
};

/** As strict as the server: padded, the standard alphabet, no white space. */
export function base64Bytes(text: string): Uint8Array {
  const letters = text.replace(/={1,2}$/, '');
  // "QQ==" passes and gives one byte. "Q===" fails, because only two signs are stripped and the
  // third counts as a wrong letter.
  if (!letters || text.length % 4 !== 0 || /[^A-Za-z0-9+/]/.test(letters)) {
    throw new Error('CAMERA_IMAGE_ENCODING_INVALID');
  }
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  // `atob` returns one character per byte, with codes from 0 to 255.
  for (let place = 0; place < bytes.length; place += 1) bytes[place] = binary.charCodeAt(place);
  return bytes;
}

export function base64Text(bytes: Uint8Array): string {
  let binary = '';
  // Goes in pieces because spreading a whole photo into one call could exceed the engine's limit
  // on arguments.
  for (let from = 0; from < bytes.length; from += 8192)
    binary += String.fromCharCode(...bytes.subarray(from, from + 8192));
  return btoa(binary);
}

export function photoPayload(content: string, sha256: string, capturedAt: string, source: string): CameraPhotoPayload {
  if (source !== 'CURRENT_APP_CAMERA') throw new Error('CURRENT_APP_CAMERA_REQUIRED');
  // The digest must be 64 lower-case hex digits; capitals are refused.
  if (base64Bytes(content).length > LARGEST_PHOTO_BYTES || !/^[0-9a-f]{64}$/.test(sha256)) {
    throw new Error('CAMERA_IMAGE_TOO_LARGE_OR_INVALID');
  }
  return {
    content_base64: content,
    sha256,
    capture_provenance: CAMERA_PROVENANCE,
    app_capture: { source, captured_at: capturedAt },
  };
}

/** The photo's fields in an upload of evidence. */
export const evidenceUpload = (photo: CameraPhotoPayload) => ({
  content_base64: photo.content_base64,
  content_type: 'image/jpeg',
  sha256: photo.sha256,
  provenance: photo.capture_provenance,
  app_capture: photo.app_capture,
});
