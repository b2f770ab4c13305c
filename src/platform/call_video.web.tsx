/*
 * Shows a call's stream in a video element, muted because the connection plays the sound.
 */
import type { CallVideoProps } from './call_video.types';

const fill = { position: 'absolute', width: '100%', height: '100%', objectFit: 'cover' } as const;

export function CallVideo({ stream, isOwn = false }: CallVideoProps) {
  // React may call the ref again after a render; setting the same stream anew would restart the
  // picture.
  const show = (video: HTMLVideoElement | null) => {
    if (video && video.srcObject !== stream.source) video.srcObject = stream.source as MediaStream;
  };
  return <video ref={show} autoPlay muted playsInline style={{ ...fill, scale: isOwn ? '-1 1' : undefined }} />;
}
