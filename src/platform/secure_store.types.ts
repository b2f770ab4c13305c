/** Small secrets and settings. Keys hold letters, digits, ".", "-" and "_"; a value has at most 2048 UTF-8 bytes. */
export interface SecureStore {
  getItem(key: string): Promise<string | null>;
  /** On a full phone the value counts until the process ends, then the earlier one is back. Nobody is told: see `isKept`. */
  setItem(key: string, value: string): Promise<void>;
  /** A missing key counts as deleted. On a full phone this rejects, although the value is gone until the process ends. */
  deleteItem(key: string): Promise<void>;
}

export interface PhoneSecureStore extends SecureStore {
  /** Whether all that was written and deleted has reached the disk; what hasn't is tried once more. */
  isKept(): Promise<boolean>;
}
