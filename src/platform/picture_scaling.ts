/*
 * Scales a picture by a factor and returns it as base64 text, rendering it once whole to learn its
 * width and once resized.
 */
import { files } from './files';
import type { ScalePicture } from './picture_scaling.types';

const system = () => require('expo-image-manipulator') as typeof import('expo-image-manipulator');

export const scalePicture: ScalePicture = async (uri, { factor, type, quality }) => {
  const { ImageManipulator, SaveFormat } = system();
  const context = ImageManipulator.manipulate(uri);
  // A decoded photo takes tens of megabytes, which a small phone can't leave to the collector.
  const held: { release(): void }[] = [context];
  try {
    const whole = await context.renderAsync();
    held.push(whole);
    // Rounded up, so that even a tiny factor leaves one pixel; the height follows in proportion.
    const scaled = await context.resize({ width: Math.ceil(whole.width * factor) }).renderAsync();
    held.push(scaled);
    const format = type === 'image/png' ? SaveFormat.PNG : SaveFormat.JPEG;
    const saved = await scaled.saveAsync({ format, compress: quality, base64: true });
    // Only the text is wanted, so the file goes before the check that may throw.
    await files.remove(saved.uri);
    if (!saved.base64) throw new Error('The phone made no picture');
    return saved.base64;
  } finally {
    // After a failed render the list holds just what was made until then.
    for (const object of held) object.release();
  }
};
