import { files } from './files.web';
import type { ScalePicture } from './picture_scaling.types';

export const scalePicture: ScalePicture = async (uri, { factor, type, quality }) => {
  const whole = await createImageBitmap(new Blob([new Uint8Array(await files.readBytes(uri))]));
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(whole.width * factor);
  canvas.height = Math.ceil(whole.height * factor);
  canvas.getContext('2d')?.drawImage(whole, 0, 0, canvas.width, canvas.height);
  whole.close();
  return canvas.toDataURL(type, quality).replace(/^[^,]*,/, '');
};
