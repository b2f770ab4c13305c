/*
 * Produces JPEG pictures of goods in two ways: productPicture draws a product from its shape and
 * colour, and shrunk reduces a given photo. Both fill a buffer of four bytes per pixel and hand it
 * to the encoder. Drawn pictures are cached for the whole process, while photos are kept per world
 * in takenPhotos.
 */
import { decode, encode } from 'jpeg-js';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import type { Product, Shape } from './products';

/**
 * The blobs are placed in pixels of this canvas, so a new size needs new coordinates too.
 */
export const PICTURE = { width: 192, height: 144 };

type Blob = [x: number, y: number, halfWidth: number, halfHeight: number];

/**
 * Five rows that widen downwards, each centred on x = 96. Row 0 has two blobs at x 85.5 and 106.5,
 * y 40; row 4 has six, from x 43.5 to 148.5, at y 108.
 */
const heap = [0, 1, 2, 3, 4].flatMap((row) =>
  [...Array(row + 2).keys()].map((at): Blob => [96 + (at - (row + 1) / 2) * 21, 40 + row * 17, 12, 11]),
);

/** Back to front. */
const BLOBS: Record<Shape, Blob[]> = {
  round: [
    [96, 54, 31, 30],
    [64, 90, 33, 32],
    [128, 92, 33, 32],
  ],
  long: [
    [90, 44, 62, 14],
    [102, 72, 68, 15],
    [92, 102, 64, 15],
  ],
  heap,
  jar: [
    [96, 32, 20, 12],
    [96, 82, 36, 48],
  ],
  loaf: [
    [96, 76, 68, 46],
    [96, 72, 34, 20],
  ],
};

const drawn = new Map<string, Buffer>();

/** The goods as lit blobs on a plain cloth. Each picture takes a tenth of a second, and is drawn once. */
export function productPicture(product: Product): Buffer {
  // Shape and colour are all that drawProduct reads, so products that share both share one
  // picture.
  const key = `${product.shape} ${product.colour}`;
  const picture = drawn.get(key) ?? drawProduct(product);
  drawn.set(key, picture);
  return picture;
}

function drawProduct({ shape, colour }: Product): Buffer {
  const { width, height } = PICTURE;
  const data = Buffer.alloc(width * height * 4, Buffer.from([246, 242, 232, 255]));
  // Splits 0xRRGGBB: 0xc8362e gives 200, 54 and 46. Alpha has no entry here and so stays at 255.
  const channels = [colour >> 16, (colour >> 8) & 255, colour & 255];
  for (const [centreX, centreY, halfWidth, halfHeight] of BLOBS[shape]) {
    for (let at = 0; at < width * height; at++) {
      const across = ((at % width) - centreX) / halfWidth;
      const down = (Math.floor(at / width) - centreY) / halfHeight;
      // Distance from the rim in rough pixels, capped at 1, which softens the edge: with a half
      // height of 30, a point at 0.98 of the radius is covered by 0.6.
      const cover = Math.min(1, (1 - Math.hypot(across, down)) * halfHeight);
      if (cover <= 0) continue;
      // Brightest, at 1.25, up and to the left of the centre, and darker with distance from there.
      const light = 1.25 - 0.4 * Math.hypot(across + 0.35, down + 0.4);
      channels.forEach((channel, place) => {
        const under = data.readUInt8(at * 4 + place);
        // The cap at 255 is needed because a Buffer keeps only the low byte: 242 * 1.25 is 302.5
        // and would be stored as 46.
        data[at * 4 + place] = under + (Math.min(255, channel * light) - under) * cover;
      });
    }
  }
  return encode({ width, height, data }, 80).data;
}

function decoded(photo: Buffer, refusal: string) {
  try {
    return decode(photo, { useTArray: true });
  } catch {
    throw new Refusal(422, { code: refusal });
  }
}

/** A JPEG whose longer side is at most `side`. What is no JPEG is refused with the given code. */
export function shrunk(photo: Buffer, side: number, refusal: string) {
  const whole = decoded(photo, refusal);
  // A whole step keeps every step-th pixel without blending. For 4000 by 3000 and a side of 1024
  // the step is 4 and the result 1000 by 750. A photo that already fits has step 1 and is only
  // encoded anew.
  const step = Math.ceil(Math.max(whole.width, whole.height) / side);
  const width = Math.ceil(whole.width / step);
  const height = Math.ceil(whole.height / step);
  const data = Buffer.alloc(width * height * 4);
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    // Row and column are both multiplied by step. As the sizes are rounded up, the last pixel
    // taken still lies inside the photo: 4001 columns at step 4 give 1001, the last from column
    // 4000.
    const from = (Math.floor(pixel / width) * whole.width + (pixel % width)) * step * 4;
    data.set(whole.data.subarray(from, from + 4), pixel * 4);
  }
  return { width, height, picture: encode({ width, height, data }, 70).data };
}

const create = () => new Map<string, ReturnType<typeof shrunk>>();
/** What sellers have photographed, by the photo's id. */
export const takenPhotos = (world: World) => world.part(create);
