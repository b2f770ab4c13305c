export interface PhoneCrypto {
  /** A random UUID of version 4, lower case. */
  uuidv4(): string;
  randomBytes(count: number): Uint8Array;
  /** Lower-case hexadecimal SHA-256 of UTF-8 text or bytes. */
  sha256(data: string | Uint8Array): Promise<string>;
}
