/*
 * Keeps one confirmed context in secure storage, wrapped with a schema name and the time of
 * saving. Both directions pass through `normalizeMobileAppContext`, so a context is checked before
 * it is written and again when it is read. Loading gives null for a missing, foreign, stale or
 * unreadable record, while saving throws, so its caller must be ready for a rejection.
 */
import { clock } from '../platform/clock';
import { phoneCrypto } from '../platform/crypto';
import { secureStore } from '../platform/secure_store';
import { secureChunkStorage } from '../toolkit/secure_chunk_storage';
import { type MobileAppContext, normalizeMobileAppContext } from './mobile_app_context';

export const MOBILE_APP_CONTEXT_STORAGE_KEY = 'orva_mobile_app_context_v2';
export const MOBILE_APP_CONTEXT_MAX_AGE_MS = 24 * 60 * 60 * 1000;
const SCHEMA = 'mobile_app_context_v2';

const storage = secureChunkStorage(secureStore, phoneCrypto.uuidv4);

/** The last confirmed context, up to a day old. Whatever is wrong with the record, the app starts without it. */
export async function loadStoredMobileAppContext(): Promise<MobileAppContext | null> {
  try {
    const stored = await storage.getItem(MOBILE_APP_CONTEXT_STORAGE_KEY);
    const record = stored === null ? null : JSON.parse(stored);
    if (record?.schema !== SCHEMA) return null;
    // An age of exactly 24 hours still passes and one millisecond more doesn't. A negative age,
    // after the clock was set back, passes too.
    if (Number.isFinite(record.saved_at) && clock.now() - record.saved_at <= MOBILE_APP_CONTEXT_MAX_AGE_MS) {
      return normalizeMobileAppContext(record.context);
    }
    await storage.deleteItem(MOBILE_APP_CONTEXT_STORAGE_KEY);
  } catch {
    // The next confirmed context replaces the record.
  }
  return null;
}

export async function persistMobileAppContext(context: MobileAppContext): Promise<void> {
  const normalized = normalizeMobileAppContext(context);
  if (!normalized) throw new Error('invalid_mobile_app_context');
  const record = JSON.stringify({ schema: SCHEMA, saved_at: clock.now(), context: normalized });
  await storage.setItem(MOBILE_APP_CONTEXT_STORAGE_KEY, record);
}
