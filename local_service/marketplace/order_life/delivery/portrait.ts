/*
 * Draws a small picture for a name and packs it as a PNG in base64. Nothing is random, so the same
 * name gives the same picture each time.
 */
import { crc32, deflateSync } from 'node:zlib';

/**
 * Must stay below 256, because the header writes it as a single byte; the drawing's centres and
 * radii are fixed for 96.
 */
const SIDE = 96;
const SHIRTS = [
  [36, 117, 75],
  [52, 92, 160],
  [180, 62, 50],
  [138, 90, 0],
];

function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name), data]);
  const whole = Buffer.alloc(body.length + 8);
  // The length counts the data alone, while the checksum at the end covers the name as well. The 8
  // extra bytes hold these two numbers.
  whole.writeUInt32BE(data.length);
  body.copy(whole, 4);
  whole.writeUInt32BE(crc32(body), body.length + 4);
  return whole;
}

/** A head over shoulders as a PNG; the name decides the shirt. */
function drawPortrait(name: string): Buffer {
  // A name of 14 characters gives 14 % 4 = 2, the third shirt.
  const shirt = SHIRTS[name.length % SHIRTS.length] as number[];
  const colourAt = (x: number, y: number) => {
    if (Math.hypot(x - 48, y - 38) < 19) return y < 29 ? [48, 38, 32] : [226, 184, 148];
    return Math.hypot(x - 48, y - 100) < 40 ? shirt : [240, 241, 235];
  };
  const places = [...Array(SIDE).keys()];
  // PNG wants a filter byte before each row; 0 means unfiltered, so a row takes 1 + 96 * 3 = 289
  // bytes.
  const rows = places.flatMap((y) => [0, ...places.flatMap((x) => colourAt(x, y))]);
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', Buffer.from([0, 0, 0, SIDE, 0, 0, 0, SIDE, 8, 2, 0, 0, 0])),
    chunk('IDAT', deflateSync(Buffer.from(rows))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

export function portraitWire(name: string) {
  const picture = drawPortrait(name);
  return { byte_length: picture.length, content_type: 'image/png', content_base64: picture.toString('base64') };
}
