import { useEffect, useEffectEvent, useState } from 'react';
import { Image } from 'react-native';
import type { BearerPictureProps } from './bearer_picture.types';
import { simulatedPhone } from './browser_phone/phone.web';
import { files } from './files.web';

async function readPicture(uri: string, token: string | null, signal: AbortSignal): Promise<Blob> {
  if (uri.startsWith('file:')) return new Blob([new Uint8Array(await files.readBytes(uri))]);
  const reply = await simulatedPhone.network.fetch(uri, { headers: { Authorization: `Bearer ${token}` }, signal });
  if (!reply.ok) throw new Error(`picture_refused_${reply.status}`);
  return reply.blob();
}

/** A page can neither send a header with a picture nor open the phone's files: it reads those itself. */
export function BearerPicture({ uri, token, onError, ...image }: BearerPictureProps) {
  const mustRead = token !== null || uri.startsWith('file:');
  const [read, setRead] = useState<{ uri: string; address: string } | null>(null);
  const fail = useEffectEvent(() => onError?.());

  useEffect(() => {
    if (!mustRead) return;
    const leaving = new AbortController();
    let address: string | null = null;
    readPicture(uri, token, leaving.signal)
      .then((picture) => {
        if (leaving.signal.aborted) return;
        address = URL.createObjectURL(picture);
        setRead({ uri, address });
      })
      .catch(() => leaving.signal.aborted || fail());
    return () => {
      leaving.abort();
      if (address) URL.revokeObjectURL(address);
      setRead(null);
    };
  }, [uri, token, mustRead]);

  const shown = mustRead ? read?.uri === uri && read.address : uri;
  return <Image {...image} source={shown ? { uri: shown } : undefined} onError={onError} />;
}
