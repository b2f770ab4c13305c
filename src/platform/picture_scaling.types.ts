export type PictureType = 'image/png' | 'image/jpeg';

/** The picture in this file as Base64 text, with each side multiplied by `factor`. `quality` is from 0 to 1. */
export type ScalePicture = (
  uri: string,
  options: { factor: number; type: PictureType; quality: number },
) => Promise<string>;
