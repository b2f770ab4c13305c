/*
 * Holds the trusted drivers of one place and runs the two operations on them, loading and
 * removing. `open` must come first, because it sets the place that a load asks for. A load stores
 * the profile summary and then the list, and a shared counter lets only the newest load write. A
 * removal is followed by a load, and its outcome is judged by the fresh list as well as by the
 * reply.
 */
import { isPassengerCapabilityAllowed } from '../../core_api/capability_policy';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import type {
  TrustedDriverRelationship,
  TrustedDriverRelationshipList,
} from '../../core_api/endpoints/trusted_driver_api';
import { trustedDriverAPI } from '../../core_api/endpoints/trusted_driver_api';
import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import type { PassengerTextKey } from '../../localisation/text_keys';
import { upperWord } from '../../post_ride/ride_words';
import {
  trustedDriverErrorCode,
  trustedDriverErrorTranslationKey,
} from '../../ride_request/trusted_drivers/trusted_driver_rules';
import { trimmed } from '../../toolkit/lenient_values';
import { createScreenStore } from '../../toolkit/screen/screen_store';

type TrustedListState = {
  summary: PassengerProfileSummary | null;
  list: TrustedDriverRelationshipList | null;
  loading: boolean;
  removingId: string | null;
  errorKey: PassengerTextKey | null;
  /** What `errorKey` was made of. */
  error?: unknown;
};

export const errorKeyOf = (failure: unknown) => trustedDriverErrorTranslationKey(trustedDriverErrorCode(failure));

/** Only a summary that was read can say so: a failed read must not tell a verified passenger to verify. */
export const isLocked = ({ summary, list }: TrustedListState): boolean =>
  summary !== null && (!isPassengerCapabilityAllowed(summary, 'trusted_driver') || list?.locked === true);

/** The passenger's own drivers in the city of the moment. */
export function createTrustedList() {
  const screen = createScreenStore<TrustedListState>({
    summary: null,
    list: null,
    loading: true,
    removingId: null,
    errorKey: null,
  });
  const { get, set } = screen;
  let place = { country: '', city: '' };
  let epoch = 0;

  async function load(): Promise<void> {
    // Each load takes the next number and compares it after its awaits. If load 1 is still waiting
    // when load 2 starts, `epoch` is 2, so load 1 can neither overwrite newer data nor end the
    // newer loading state.
    const own = ++epoch;
    // Copied before the first await, as `open` may change `place` while a request is out.
    const { country, city } = place;
    set({ loading: true, errorKey: null });
    try {
      const summary = await ridesAPI.getPassengerProfileSummary();
      if (own !== epoch) return;
      // Stored before the city check and the list request, so `isLocked` can answer from the
      // summary even when those fail.
      set({ summary });
      if (!country || !city) throw new Error('trusted_driver_city_context_required');
      const list = await trustedDriverAPI.listRelationships(country, city);
      if (own === epoch && list.country_code === country && list.city_id === city) set({ list });
    } catch (failure) {
      if (own === epoch) set({ errorKey: errorKeyOf(failure), error: failure });
    }
    if (own === epoch) set({ loading: false });
  }

  async function remove({ id, relationship_revision }: TrustedDriverRelationship): Promise<void> {
    if (get().removingId !== null) return;
    set({ removingId: id });
    // A rejection becomes a value here, so the reload runs either way. The error has to wait
    // outside the store, because `load` clears `errorKey` as it starts.
    const refusal = await trustedDriverAPI.removeRelationship(id, relationship_revision).then(
      () => null,
      (error: unknown) => ({ errorKey: errorKeyOf(error), error }),
    );
    await load();
    // Only the answer may have been lost: then the driver is gone all the same.
    const isGone = get().errorKey === null && get().list?.items?.every((item) => item.id !== id);
    // Say the request times out but the new list lacks the id: `isGone` is true and no error
    // shows. If the driver is still listed, or the reload failed, the refusal is put in the store.
    // After a success `refusal` is null and the spread adds nothing.
    set({ removingId: null, ...(!isGone && refusal) });
  }

  return {
    ...screen,
    load,
    remove,
    /** Returns the function that drops what is still on its way. */
    open(country: unknown, city: unknown): () => void {
      place = { country: upperWord(country), city: trimmed(city) };
      void load();
      return () => {
        epoch += 1;
      };
    },
  };
}
