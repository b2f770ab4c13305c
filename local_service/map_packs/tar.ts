/**
 * Builds a tar archive in memory: for each file a header block, its bytes and zeros up to the next
 * full block, then two empty blocks that mark the end.
 */
const BLOCK = 512;

/** A tar file of plain files. */
export function tar(files: Readonly<Record<string, Uint8Array>>): Buffer {
  const parts = Object.entries(files).flatMap(([name, bytes]) => {
    // 1000 bytes need 24 zeros; the outer remainder turns a full 512 into 0 when the size already
    // fits.
    const rest = (BLOCK - (bytes.length % BLOCK)) % BLOCK;
    return [header(name, bytes.length), bytes, Buffer.alloc(rest)];
  });
  return Buffer.concat([...parts, Buffer.alloc(2 * BLOCK)]);
}

function header(name: string, size: number): Buffer {
  const block = Buffer.alloc(BLOCK);
  const octal = (value: number, digits: number) => `${value.toString(8).padStart(digits, '0')}\0`;
  block.write(name, 0, 100, 'utf8');
  block.write(octal(0o644, 7), 100);
  block.write(octal(0, 7) + octal(0, 7), 108);
  block.write(octal(size, 11) + octal(0, 11), 124);
  // The checksum counts its own eight bytes as spaces, so they must stand here before the sum is
  // taken. The 0 after them marks a plain file.
  block.write('        0', 148);
  block.write('ustar\x0000', 257);
  const sum = block.reduce((total, byte) => total + byte, 0);
  block.write(`${octal(sum, 6)} `, 148);
  return block;
}
