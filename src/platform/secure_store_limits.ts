const maximumBytes = 2048;

export function assertSecureKey(key: string): void {
  if (!/^[\w.-]+$/.test(key)) throw new Error(`secure_store_key_invalid: "${key}"`);
}

export function assertSecureValue(value: string): void {
  if (typeof value !== 'string') throw new Error('secure_store_value_invalid');
  if (new TextEncoder().encode(value).length > maximumBytes) throw new Error('secure_store_value_too_long');
}
