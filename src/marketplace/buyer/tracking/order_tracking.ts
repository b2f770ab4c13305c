/*
 * Polls the server for an order's tracking snapshot and passes each state to all who listen.
 * watchOrderTracking finds or creates a poller, and the poller runs one read at a time, planning
 * the next only after the last has ended. Its state, timers and epoch are shared by its listeners
 * and reset when the last one leaves. The function returned to each listener must be called to end
 * its part in the poll.
 */
import { z } from 'zod';
import { failureStatus } from '../../../core_api/api_failure';
import { clock } from '../../../platform/clock';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { blockerCodes, maybeFigure, maybeText } from '../../ui_kit/format/wire_values';

const POLL_MS = 5000;
export const STALE_AFTER_MS = 10_000;
/**
 * After these statuses the last snapshot is dropped; after other failures it is kept and marked
 * stale.
 */
const REFUSALS = [401, 403, 409];

/**
 * Takes coordinates under either pair of names.
 */
const place = z.object({ latitude: maybeFigure, longitude: maybeFigure, lat: maybeFigure, lon: maybeFigure });

const snapshotSchema = z.object({
  order_id: z.string(),
  order_revision: z.number(),
  tracking_active: z.boolean().nullish(),
  courier_position: z
    .object({ status: maybeText, valid_for_seconds: z.number().nullish(), position: place.nullish() })
    .nullish(),
  eta: z.object({ status: maybeText, road_minutes: z.unknown().optional() }).nullish(),
  recipient_wait: z.object({ state: maybeText, remaining_seconds: z.number().nullish().catch(null) }).nullish(),
  destination: place.extend({ address: maybeText }).nullish(),
  next_stop: z.object({ label: maybeText }).nullish(),
  current_route: z.object({ source: maybeText, polyline: maybeText }).nullish(),
  collected_venue_count: z.number().nullish(),
  groups: z
    .array(
      z.object({
        group_id: z.string(),
        name: maybeText,
        state: maybeText,
        current_availability: z.object({ blockers: blockerCodes }).nullish(),
        venue_id: z.string().catch(''),
        venue_kind: maybeText,
        position: place.nullish(),
      }),
    )
    .nullish(),
});

export type OrderTrackingSnapshot = z.infer<typeof snapshotSchema>;

/** `receivedAt` is a reading of the monotonic clock. */
export type TrackingState = { value?: OrderTrackingSnapshot; receivedAt?: number; stale: boolean; loading: boolean };

export type TrackingAPI = Pick<KelvoAPI, 'orderMap'>;
type Listener = (state: TrackingState) => void;

const LOADING: TrackingState = { stale: false, loading: true };
const REFUSED: TrackingState = { stale: true, loading: false };

function createPoller(api: TrackingAPI, orderId: string, revision: number, forget: () => void) {
  const listeners = new Set<Listener>();
  let state = LOADING;
  // Goes up when the last listener leaves, so a read can tell that its answer was asked for by
  // people who are gone.
  let epoch = 0;
  let isReading = false;
  let nextRead: ReturnType<typeof setTimeout> | undefined;
  let staleMark: ReturnType<typeof setTimeout> | undefined;

  // Goes through a copy, since a listener may leave or join while it is being told.
  function tell(next: TrackingState): void {
    state = next;
    for (const listener of [...listeners]) listener(state);
  }

  function endTimers(): void {
    for (const timer of [nextRead, staleMark]) if (timer !== undefined) clearTimeout(timer);
    nextRead = staleMark = undefined;
  }

  // Never throws: a failure becomes a state. An answer about another order or revision counts as a
  // refusal. REFUSED has no value of its own, so spreading it over the state keeps the old
  // snapshot and its time.
  async function ask(): Promise<TrackingState> {
    try {
      const value = snapshotSchema.parse(await api.orderMap(orderId));
      if (value.order_id !== orderId || value.order_revision !== revision) return REFUSED;
      return { value, receivedAt: clock.monotonic(), stale: false, loading: false };
    } catch (error) {
      return REFUSALS.includes(failureStatus(error) ?? 0) ? REFUSED : { ...state, ...REFUSED };
    }
  }

  async function read(): Promise<void> {
    const own = epoch;
    isReading = true;
    // Fires when the answer takes 10 seconds, so a hanging request can't pass for fresh data.
    staleMark = setTimeout(() => tell({ ...state, ...REFUSED }), STALE_AFTER_MS);
    const next = await ask();
    if (own === epoch) tell(next);
    isReading = false;
    endTimers();
    // The poller is forgotten if nobody is left. Listeners who came during an outdated read get a
    // new one at once instead of after 5 seconds.
    if (listeners.size === 0) forget();
    else nextRead = setTimeout(read, own === epoch ? POLL_MS : 0);
  }

  return (listener: Listener) => {
    listeners.add(listener);
    listener(state);
    // Starts a read only if none is running or planned, so joining a live poll costs no request.
    if (!isReading && nextRead === undefined) void read();
    return () => {
      // Calling the end function twice does nothing the second time.
      if (!listeners.delete(listener) || listeners.size > 0) return;
      epoch += 1;
      state = LOADING;
      endTimers();
      // During a read the poller stays in the map, so a newcomer joins it and doesn't start a
      // second request beside it.
      if (!isReading) forget();
    };
  };
}

const pollers = new WeakMap<TrackingAPI, Map<string, ReturnType<typeof createPoller>>>();

/** All who watch the same revision of an order in the same scope share one poll. The listener hears at once. */
export function watchOrderTracking(
  api: TrackingAPI,
  scope: string,
  orderId: string,
  revision: number,
  listener: Listener,
): () => void {
  const own = pollers.get(api) ?? new Map<string, ReturnType<typeof createPoller>>();
  pollers.set(api, own);
  // Written as JSON so that the parts can't run together into the key of another order.
  const key = JSON.stringify([scope, orderId, revision]);
  const join = own.get(key) ?? createPoller(api, orderId, revision, () => own.delete(key));
  own.set(key, join);
  return join(listener);
}
