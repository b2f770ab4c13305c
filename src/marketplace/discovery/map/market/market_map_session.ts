/*
 * Reads a market's map, keeps track of how long it may count as current, and asks for directions
 * on it. A read passes the answer through the phone's cache into `show`, which carries over what
 * still fits the new pack; timers then end the confirmation or renew the read. `read`, `guide` and
 * `stop` may overlap, so work that resumes after a wait first checks that its result is still
 * wanted. Views subscribe to the store and change it through `set` and `choose`.
 */
import { z } from 'zod';
import { createStore } from 'zustand';
import { failureStatus } from '../../../../core_api/api_failure';
import { clock } from '../../../../platform/clock';
import { canonicalJson } from '../../../../toolkit/canonical_json';
import { fieldsOf } from '../../../../toolkit/lenient_values';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { withDecimalPoint } from '../../../ui_kit/format/amounts';
import { validityMs } from './map_answers';
import type { MarketMapPack, MarketMapPackScope } from './map_pack';
import type { MarketMapPackCache, MarketMapPackResult } from './map_pack_cache';
import { nativeMapPackCache } from './native_map_pack_cache';

/** Directions that are being followed are read on before their map's time runs out, and so never leave the screen. */
const RENEWAL_LEAD_MS = 5000;

export type MarketMapApi = Pick<KelvoAPI, 'marketMapBundle' | 'marketMapGuidance'>;

/**
 * The literals tie an answer to the very pack it was asked for, so directions for another revision
 * are refused. Malformed steps or coordinates merely become empty lists.
 */
const guidanceSchema = (pack: MarketMapPack) =>
  z.object({
    market_id: z.literal(pack.market_id),
    directory_revision: z.literal(pack.directory_revision),
    topology_revision: z.literal(pack.topology_revision),
    route_is_business_authority: z.literal(false),
    state: z.string(),
    steps: z.array(z.object({ edge_id: z.string(), direction: z.string() })).catch([]),
    coordinates: z.array(z.tuple([z.number(), z.number()])).catch([]),
  });
export type MarketMapGuidance = z.output<ReturnType<typeof guidanceSchema>>;

function acceptedGuidance(answer: unknown, pack: MarketMapPack): MarketMapGuidance {
  const { success, data } = guidanceSchema(pack).safeParse(answer);
  if (!success) throw new Error('MAP_GUIDANCE_SCOPE_CHANGED');
  return data;
}

export type Trip = { from: string; to: string; mode: 'WALK' | 'TROLLEY' | 'WHEELCHAIR'; width: string };

/** What `api.marketMapGuidance` sends. @public */
export type MarketMapGuidanceRequest = ReturnType<typeof guidanceRequest>;

/**
 * A blank width is sent as null, which differs from a width of zero.
 */
const guidanceRequest = (pack: MarketMapPack, trip: Trip) => ({
  directory_revision: pack.directory_revision,
  topology_revision: pack.topology_revision,
  from_node: trip.from,
  to_node: trip.to,
  mode: trip.mode,
  required_width_m: withDecimalPoint(trip.width.trim()) || null,
});

/**
 * The starting state of each session. Updates build new objects, so sharing this one is harmless.
 * An empty `from` or `to` means that no point is chosen.
 */
const fresh = {
  pack: null as MarketMapPackResult | null,
  /** The pack is that of a read whose validity still runs. Only then are access states and directions shown. */
  confirmed: false,
  loading: false,
  failed: false,
  unconfigured: false,
  typedSearch: '',
  search: '',
  kind: '',
  placePage: 0,
  nodePage: 0,
  selected: null as string | null,
  trip: { from: '', to: '', mode: 'WALK', width: '' } as Trip,
  route: null as MarketMapGuidance | null,
  guiding: false,
};

export type MarketMapState = typeof fresh;

const isRefusal = (failure: unknown) => failureStatus(failure) === 401 || failureStatus(failure) === 403;

/** Directions hold while the places, and which of them are open, stay as they were. */
const isSamePlan = (one: MarketMapPackResult | null, other: MarketMapPackResult | null) =>
  one?.wire.content_sha256 === other?.wire.content_sha256 &&
  canonicalJson(one?.wire.feature_states ?? null) === canonicalJson(other?.wire.feature_states ?? null);

/** One person's view of one market's map. */
export class MarketMapSession {
  readonly store = createStore(() => fresh);
  /**
   * Has to stand after `store`, since fields are initialised in order.
   */
  readonly set = this.store.setState;
  /** The newest read's; work that finds another one here has been overtaken. */
  private cache: MarketMapPackCache | null = null;
  private timers: Array<ReturnType<typeof setTimeout>> = [];

  constructor(private readonly scope: MarketMapPackScope) {}

  /**
   * With `cache` null, running reads and guidance no longer count as current and drop their
   * results. The pack and route stay in the store.
   */
  stop(): void {
    this.cache?.stop();
    this.cache = null;
    this.clearTimers();
    this.set({ confirmed: false, loading: false, guiding: false });
  }

  /** Deletes the scope's pack from the phone. */
  forget(): void {
    // Uses a cache of its own that always counts as current, so deletion also works after `stop`.
    // A failed deletion is ignored.
    nativeMapPackCache(this.scope, () => true)
      .revoke()
      .catch(() => {});
  }

  /** Takes nothing away while it runs: the map before stays confirmed for its own time. */
  async read(api: MarketMapApi): Promise<void> {
    this.cache?.stop();
    // The check compares the cache with the newest one, so a later read or a stop invalidates this
    // one without a separate flag.
    const cache: MarketMapPackCache = nativeMapPackCache(this.scope, () => cache === this.cache);
    this.cache = cache;
    const epoch = cache.beginRead();
    // Taken before the request, so the time on the way counts against the validity. With 30000 ms
    // valid and 1200 ms spent, 28800 remain: renewal comes after 23800 and expiry after 28800.
    const startedAt = clock.monotonic();
    this.set({ loading: true });
    try {
      const answer = fieldsOf(await api.marketMapBundle(this.scope.market, this.scope.business));
      if (answer.market_id !== this.scope.market) throw new Error('MAP_PACK_MARKET_SCOPE_CHANGED');
      const pack = answer.state === 'MAP_NOT_CONFIGURED' ? null : await cache.accept(answer, epoch);
      if (cache !== this.cache) return;
      const remaining = pack
        ? validityMs(pack.wire.server_as_of, pack.wire.next_validity_boundary) - (clock.monotonic() - startedAt)
        : 0;
      // Must come before the timers are set, because `show` clears the ones it finds.
      this.show(pack, { confirmed: remaining > 0, failed: false, unconfigured: !pack });
      if (remaining > 0) this.timers.push(setTimeout(() => this.set({ confirmed: false }), remaining));
      if (remaining > RENEWAL_LEAD_MS) {
        // The route is looked up when the timer fires, so directions asked for after this read are
        // renewed too. Without a route the confirmation simply runs out.
        this.timers.push(setTimeout(() => this.store.getState().route && this.read(api), remaining - RENEWAL_LEAD_MS));
      }
    } catch (failure) {
      if (cache !== this.cache) return;
      // Comes before the wait for the stored pack, so access states are hidden at once.
      this.set({ confirmed: false });
      if (isRefusal(failure)) this.forget();
      const pack = isRefusal(failure) ? null : await cache.lastKnown().catch(() => null);
      // Another read may have started during that wait, hence the second check.
      if (cache === this.cache) this.show(pack, { failed: true, unconfigured: false });
    }
  }

  choose(change: Partial<Trip>): void {
    // Makes a new trip object even for an unchanged value; `guide` compares by identity and drops
    // an answer to the earlier one.
    this.set(({ trip }) => ({ trip: { ...trip, ...change }, route: null }));
  }

  async guide(api: MarketMapApi): Promise<void> {
    const state = this.store.getState();
    const { pack, trip } = state;
    if (!pack || !canGuide(state)) return;
    // Compares plans, not caches, so a renewal that brings the same map does not discard
    // directions under way.
    const isCurrent = () => this.cache !== null && isSamePlan(pack, this.store.getState().pack);
    this.set({ guiding: true, failed: false });
    try {
      const { market, business } = this.scope;
      const answer = await api.marketMapGuidance(market, guidanceRequest(pack.wire, trip), business);
      const route = acceptedGuidance(answer, pack.wire);
      // Directions for a trip that was changed meanwhile would lead elsewhere.
      if (isCurrent() && this.store.getState().trip === trip) this.set({ route });
    } catch (failure) {
      if (!isCurrent()) return;
      this.set({ route: null, failed: true });
      // A conflict leaves the pack visible but unconfirmed, so no directions can be asked for
      // until a new read succeeds.
      if (failureStatus(failure) === 409) this.set({ confirmed: false });
      if (isRefusal(failure)) {
        this.forget();
        this.set({ pack: null, confirmed: false });
      }
    } finally {
      this.set({ guiding: false });
    }
  }

  private clearTimers(): void {
    // `splice(0)` empties the list while handing out its timers, so none is cleared twice.
    for (const timer of this.timers.splice(0)) clearTimeout(timer);
  }

  private show(pack: MarketMapPackResult | null, flags: Partial<MarketMapState>): void {
    this.clearTimers();
    const { pack: old, selected, trip, route } = this.store.getState();
    const node = (id: string) => (pack?.content.nodes.some((each) => each.id === id) ? id : '');
    // Choices are adjusted only when a pack with other content arrives: ends and a selection that
    // it lacks are cleared, and paging restarts. Otherwise this is false or null, and spreading it
    // below changes nothing.
    const kept = pack &&
      pack.wire.content_sha256 !== old?.wire.content_sha256 && {
        nodePage: 0,
        selected: pack.content.features.some(({ id }) => id === selected) ? selected : null,
        trip: { ...trip, from: node(trip.from), to: node(trip.to) },
      };
    this.set({ pack, loading: false, route: isSamePlan(pack, old) ? route : null, ...flags, ...kept });
  }
}

/**
 * Serves both the button and `guide` itself, so a second press during a request does nothing.
 */
export const canGuide = ({ confirmed, guiding, trip }: MarketMapState): boolean =>
  confirmed && !guiding && trip.from !== '' && trip.to !== '';
