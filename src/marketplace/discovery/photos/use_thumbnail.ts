/*
 * Loads the thumbnail of one binding and lets it go when its validity runs out. Each owner built
 * by the memo has a store, a read counter and an expiry timer of its own, so the photo of an
 * earlier binding never appears under the next. The hook reads once it is enabled and not held,
 * and it draws whatever the owner's store holds.
 */
import { useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { clock } from '../../../platform/clock';
import { LONGEST_TIMER_MS } from '../../../toolkit/back_off';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { remainingValidity } from '../../ui_kit/reading/validity';
import { limitedRead, type ThumbnailBinding, validThumbnail } from './thumbnail';

function thumbnailOwner(api: KelvoAPI, binding: ThumbnailBinding | null) {
  const store = createStore<{ uri: string | null; failed: boolean }>(() => ({ uri: null, failed: false }));
  // Both a new read and a stop raise this, so a read that finds another number after its wait
  // knows it was overtaken and leaves the store alone.
  let number = 0;
  let expiry: ReturnType<typeof setTimeout> | undefined;

  function show(uri: string | null, failed: boolean) {
    clearTimeout(expiry);
    const shown = store.getState();
    if (shown.uri !== uri || shown.failed !== failed) store.setState({ uri, failed });
  }
  const fail = () => show(null, true);

  /** A photo on screen stays, also when this read fails, until its own time is over. */
  async function read() {
    if (!binding) return;
    const own = ++number;
    const startedAt = clock.monotonic();
    try {
      const answer = await limitedRead(async () => {
        if (own !== number) throw new Error('PHOTO_READ_CANCELLED');
        return api.sourceThumbnail(binding.kind, binding.id, binding.revision, binding.photo, binding.purpose);
      });
      if (own !== number) return;
      const photo = validThumbnail(answer, binding);
      // The clock started before limitedRead, so time spent waiting for a turn counts as age too.
      const remaining = remainingValidity(photo, clock.monotonic() - startedAt);
      if (remaining === 0) return fail();
      show(`data:image/jpeg;base64,${photo.content_base64}`, false);
      expiry = setTimeout(fail, Math.min(remaining, LONGEST_TIMER_MS));
    } catch {
      if (own === number && !store.getState().uri) fail();
    }
  }

  function stop() {
    number += 1;
    show(null, false);
  }
  return { store, read, fail, stop };
}

export function useThumbnail(
  api: KelvoAPI,
  binding: ThumbnailBinding | null,
  scopeKey: string,
  enabled: boolean,
  held = false,
) {
  const identity = JSON.stringify([scopeKey, binding]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity holds the binding.
  const { store, read, fail, stop } = useMemo(() => thumbnailOwner(api, binding), [api, identity]);
  // The cleanup stops the owner on a pause, on unmounting and when another owner replaces it,
  // which also clears its timer.
  useEffect(() => (enabled ? stop : undefined), [enabled, stop]);
  useEffect(() => {
    if (enabled && !held) void read();
  }, [enabled, held, read]);
  const { uri, failed } = useStore(store);
  return { uri: enabled ? uri : null, failed, read, fail };
}
