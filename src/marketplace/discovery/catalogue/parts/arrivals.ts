/*
 * Keeps the items whose arrival label is still valid. Time is the server's own time of the answer
 * plus what the monotonic clock has counted since, so the device's date doesn't matter. A timer
 * for the nearest expiry causes a render, and the list is worked out afresh in it.
 */
import { useEffect, useState } from 'react';
import { instantOf } from '../../../../localisation/dates';
import { clock } from '../../../../platform/clock';
import { LONGEST_TIMER_MS } from '../../../../toolkit/back_off';
import type { SourceItem } from '../../sources/public_offer';

export type Arrival = 'ANY_NEW' | 'NEW_IN_ORVA' | 'NEW_ARRIVAL' | null;

type Labelled = Pick<SourceItem, 'server_time' | 'discovery_labels'>;

/**
 * A label that expires 60 seconds after server_time passes at 59 999 ms elapsed and fails at 60
 * 000. A null filter matches no label.
 */
export function currentArrivalLabel(offer: Labelled, filter: Arrival, elapsedMs: number): boolean {
  const served = instantOf(offer.server_time);
  return offer.discovery_labels.some(
    ({ kind, at, expires_at }) =>
      (kind === 'NEW_IN_ORVA' || kind === 'NEW_ARRIVAL') &&
      (filter === 'ANY_NEW' || filter === kind) &&
      instantOf(at) <= served &&
      instantOf(expires_at) > served + elapsedMs,
  );
}

/** Of a page that has just arrived. */
export const hasNothingNew = (items: readonly Labelled[], filter: Arrival): boolean =>
  filter !== null && !items.some((item) => currentArrivalLabel(item, filter, 0));

/** The items that pass the filter; one drops out the moment its label runs out. */
export function useArrivals<Item extends Labelled>(items: readonly Item[], filter: Arrival, arrivedAt: number) {
  // The value is never read; setting it just causes a render.
  const [, setLookedAt] = useState(0);
  const elapsed = Math.max(0, clock.monotonic() - arrivedAt);
  // Without a dependency list this runs after each render, so the timer is set from the latest
  // elapsed time.
  useEffect(() => {
    if (!filter) return;
    const waits = items
      .flatMap((item) =>
        item.discovery_labels.map(({ expires_at }) => instantOf(expires_at) - instantOf(item.server_time) - elapsed),
      )
      .filter((wait) => wait > 0);
    if (waits.length === 0) return;
    // A wait beyond the cap ends early, and the render it causes sets the next timer.
    const timer = setTimeout(() => setLookedAt(clock.monotonic()), Math.min(Math.min(...waits) + 1, LONGEST_TIMER_MS));
    return () => clearTimeout(timer);
  });
  return filter ? items.filter((item) => currentArrivalLabel(item, filter, elapsed)) : items;
}
