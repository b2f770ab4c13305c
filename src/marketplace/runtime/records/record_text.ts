import { failureText } from '../../../core_api/api_failure';
import type { SecureStore } from '../../../platform/secure_store.types';

const DAMAGE = ['SECURE_RECORD_INCOMPLETE', 'SECURE_RECORD_MANIFEST_INVALID'];

/** Null when there is no record; one that has lost a part reads as the empty text. A store that fails still rejects. */
export const readRecordText = (storage: SecureStore, key: string): Promise<string | null> =>
  storage.getItem(key).catch((failure) => {
    if (DAMAGE.includes(failureText(failure, ''))) return '';
    throw failure;
  });
