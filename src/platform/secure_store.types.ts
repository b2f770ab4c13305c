/** Small secrets and settings. Keys hold letters, digits, ".", "-" and "_"; a value has at most 2048 UTF-8 bytes. */
export interface SecureStore {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  /** A missing key counts as deleted. */
  deleteItem(key: string): Promise<void>;
}
