import { Listeners } from './listeners.web';

export type SimulatedPicture = { bytes: Uint8Array; type: string };

const blackDot = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII=';

const codes = new Listeners<string>();
let next: SimulatedPicture | 'none' | null = null;

/** A picture that tells itself apart from the last one: the time of day on a plain ground. */
async function drawPicture(quality: number): Promise<SimulatedPicture> {
  const canvas = globalThis.document?.createElement('canvas');
  const brush = canvas?.getContext('2d');
  if (!canvas || !brush) {
    return { bytes: Uint8Array.from(atob(blackDot), (letter) => letter.charCodeAt(0)), type: 'image/png' };
  }
  canvas.width = 960;
  canvas.height = 1280;
  brush.fillStyle = '#3b5b6d';
  brush.fillRect(0, 0, canvas.width, canvas.height);
  brush.fillStyle = '#ffffff';
  brush.font = '120px sans-serif';
  brush.textAlign = 'center';
  brush.fillText(new Date().toLocaleTimeString('en-GB'), canvas.width / 2, canvas.height / 2);
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality));
  if (!picture) throw new Error('The browser made no picture');
  return { bytes: new Uint8Array(await picture.arrayBuffer()), type: picture.type };
}

/** The camera and the photo library: whoever opens one has a picture at once. */
export const simulatedCamera = {
  /** The next picture, or "none" for a person who leaves the camera without one. */
  setNext(picture: SimulatedPicture | 'none'): void {
    next = picture;
  },
  /** Holds a QR code with this text in front of an open camera. */
  showCode: (text: string): void => codes.tell(text),
  onCode: codes.add,
  async shoot(quality: number): Promise<SimulatedPicture | null> {
    const chosen = next;
    next = null;
    return chosen === 'none' ? null : (chosen ?? drawPicture(quality));
  },
  reset(): void {
    next = null;
  },
};
