/*
 * Answers a download with the whole buffer or with one byte range of it, and can spoil the answer
 * on purpose. The range header is read first; one that cannot be met ends in a 416 refusal,
 * whatever the fault. Otherwise the asked-for part is cut out, altered if the fault says so, and
 * sent as 206, or the file is sent as 200.
 */
import type { FastifyReply, FastifyRequest } from 'fastify';
import { Refusal } from '../refusal';

/** How the service can fail a download. */
export const DOWNLOAD_FAULTS = {
  break_off: 'closes the connection in the middle',
  wrong_range: 'names another range than the one asked for',
  whole_file: 'sends the whole file in place of the range',
  too_long: 'sends more than was asked for',
  other_bytes: 'sends other content of the same length',
} as const;

export type DownloadFault = keyof typeof DOWNLOAD_FAULTS;

/** Answers with the file or the range of it that the request names. */
export function sendRange(
  request: FastifyRequest,
  reply: FastifyReply,
  file: Buffer,
  fault: DownloadFault | null,
): FastifyReply {
  reply.type('application/octet-stream').header('accept-ranges', 'bytes').header('cache-control', 'no-store');
  const range = readRange(request.headers.range, file.length);
  if (range === 'outside') {
    reply.header('content-range', `bytes */${file.length}`);
    throw new Refusal(416, 'range_not_satisfiable');
  }
  // Both ends are inclusive, hence the + 1 in the cut: bytes=0-99 gives 100 bytes.
  const [first, last] = range ?? [0, file.length - 1];
  let part = file.subarray(first, last + 1);
  // The part is a view into the file's own memory, so the bytes are flipped in a copy and the file
  // stays intact.
  if (fault === 'other_bytes') part = Buffer.from(part.map((byte) => byte ^ 1));
  if (fault === 'too_long') part = Buffer.concat([part, Buffer.alloc(64 * 1024)]);
  const told = fault === 'wrong_range' ? `${first + 1}-${last + 1}` : `${first}-${last}`;
  const isRange = range !== null && fault !== 'whole_file';
  if (isRange) reply.code(206).header('content-range', `bytes ${told}/${file.length}`);
  if (fault !== 'break_off') return reply.send(isRange ? part : file);

  // From here Fastify no longer answers by itself, so status and headers are copied to the raw
  // response by hand. The length promises the whole part, but only half is written before the
  // socket is destroyed.
  reply.hijack();
  reply.raw.writeHead(reply.statusCode, { ...(reply.getHeaders() as object), 'content-length': part.length });
  reply.raw.write(part.subarray(0, part.length / 2), () => reply.raw.destroy());
  return reply;
}

/** Null without a range that the service knows; then the whole file is the answer. */
function readRange(header: string | undefined, size: number): [first: number, last: number] | 'outside' | null {
  // Several ranges, or one counted from the end like bytes=-500, do not match and count as no
  // range.
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(header?.trim() ?? '') ?? [];
  if (from === undefined) return null;
  const first = Number(from);
  // An open or too distant end stops at the last byte: of 1000 bytes, 900-2000 becomes 900 to 999,
  // while 1000- is outside.
  const last = Math.min(to ? Number(to) : size - 1, size - 1);
  return first < size && first <= last ? [first, last] : 'outside';
}
