import { isDefiniteRefusal } from '../../../core_api/api_failure';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import type { KelvoAPI } from '../api/kelvo_api';

type Settling = Pick<
  KelvoAPI,
  'retryLifecycleOriginal' | 'reconcile' | 'mayAbandonOriginal' | 'abandonUnsettledOriginal' | 'openWrite'
>;

/**
 * The journal keeps a write that was refused only when it was sent again, and would bar every other write for good. Asked
 * once more, the server knows of it after all, or it is given up.
 */
export async function sendAgain(
  api: Settling,
  send: () => Promise<unknown> = api.retryLifecycleOriginal,
  check: () => Promise<unknown> = api.reconcile,
): Promise<unknown> {
  try {
    return await send();
  } catch (refusal) {
    if (!isDefiniteRefusal(refusal)) throw refusal;
    try {
      return await check();
    } catch (said) {
      // An earlier verdict knows nothing of this sending, and the refusal may have been that of a question.
      const isJudged = textOf(fieldsOf(said).message) === api.openWrite.getState().verdict;
      if (isJudged && api.mayAbandonOriginal()) await api.abandonUnsettledOriginal();
    }
    throw refusal;
  }
}

/**
 * Runs one of the ways out of a lost write. The app may have settled it by itself meanwhile: then nothing is left to do.
 * That it was refused when it was sent again is passed on all the same.
 */
export async function settleLost<Reply>(
  api: Pick<KelvoAPI, 'pending'>,
  wayOut: () => Promise<Reply>,
): Promise<Reply | undefined> {
  try {
    return await wayOut();
  } catch (failure) {
    const isHeld = await api.pending().then(Boolean, () => true);
    if (isHeld || isDefiniteRefusal(failure)) throw failure;
    return undefined;
  }
}
