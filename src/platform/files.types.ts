export type FileInfo = { exists: boolean; isDirectory: boolean; size: number; modifiedAtMs: number };

export type DownloadRequest = {
  url: string;
  /** Written whole when the download succeeds; an earlier file there is replaced. */
  to: string;
  headers?: Record<string, string>;
  /** `expected` is -1 when the server names no length. */
  onProgress?: (written: number, expected: number) => void;
  signal?: AbortSignal;
};

export type DownloadResult = { status: number; headers: Record<string, string>; bytes: number };

/**
 * Files of the app. Paths begin with one of the two directories; after it names are literal ("%2F" is three
 * characters of a name, a space is a space). Folders may end in "/".
 * Reads of a missing file reject; parent folders must exist before a write.
 */
export interface Files {
  /** Kept until the app is removed; ends in "/". */
  readonly documentDirectory: string;
  /** The system may empty it; ends in "/". */
  readonly cacheDirectory: string;
  info(path: string): Promise<FileInfo>;
  readText(path: string): Promise<string>;
  writeText(path: string, text: string): Promise<void>;
  /** Reads `length` bytes from `position`, fewer at the end; the whole file without a range. */
  readBytes(path: string, range?: { position: number; length: number }): Promise<Uint8Array>;
  writeBytes(path: string, bytes: Uint8Array): Promise<void>;
  /** Writes at `position`, which must not lie past the end; what follows the written bytes stays. */
  writeBytesAt(path: string, position: number, bytes: Uint8Array): Promise<void>;
  /** Takes the place of an existing file in one step. */
  move(from: string, to: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  /** A folder goes with all it holds; a missing path counts as deleted. */
  remove(path: string): Promise<void>;
  /** With its parents; an existing folder is fine. */
  makeDirectory(path: string): Promise<void>;
  /** The names in a folder, in no fixed order; rejects when it is missing. */
  list(path: string): Promise<string[]>;
  /** Resolves for every HTTP status; rejects for a lost connection or an abort, leaving no file behind. */
  download(request: DownloadRequest): Promise<DownloadResult>;
  freeBytes(): Promise<number>;
}
