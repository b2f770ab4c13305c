import { z } from 'zod';
import { createStore } from 'zustand';
import { failureStatus } from '../../../../core_api/api_failure';
import { clock } from '../../../../platform/clock';
import { canonicalJson } from '../../../../toolkit/canonical_json';
import { fieldsOf } from '../../../../toolkit/lenient_values';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { withDecimalPoint } from '../../../ui_kit/format/amounts';
import { validityMs } from './map_answers';
import type { MarketMap, MarketMapPackScope } from './map_pack';
import { MarketMapPackCache } from './map_pack_cache';

export type MarketMapApi = Pick<KelvoAPI, 'marketMapBundle' | 'marketMapGuidance'>;

const guidanceSchema = (map: MarketMap) =>
  z.object({
    market_id: z.literal(map.market_id),
    directory_revision: z.literal(map.directory_revision),
    topology_revision: z.literal(map.topology_revision),
    route_is_business_authority: z.literal(false),
    state: z.string(),
    steps: z.array(z.object({ edge_id: z.string(), direction: z.string() })).catch([]),
    coordinates: z.array(z.tuple([z.number(), z.number()])).catch([]),
  });

export type Trip = { from: string; to: string; mode: 'WALK' | 'TROLLEY' | 'WHEELCHAIR'; width: string };

const fresh = {
  map: null as MarketMap | null,
  /** The map is that of a read whose validity still runs. Only then are access states and directions shown. */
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
  route: null as z.output<ReturnType<typeof guidanceSchema>> | null,
  guiding: false,
};

export type MarketMapState = typeof fresh;

const isRefusal = (failure: unknown) => failureStatus(failure) === 401 || failureStatus(failure) === 403;

/** Directions hold while the places, and which of them are open, stay as they were. */
const isSamePlan = (one: MarketMap | null, other: MarketMap | null) =>
  one?.content_sha256 === other?.content_sha256 &&
  canonicalJson(one?.feature_states ?? null) === canonicalJson(other?.feature_states ?? null);

/** One person's view of one market's map. */
export class MarketMapSession {
  readonly store = createStore(() => fresh);
  readonly set = this.store.setState;
  /** The newest read's; work that finds another one here has been overtaken. */
  private cache: MarketMapPackCache | null = null;
  private expiry: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly scope: MarketMapPackScope) {}

  stop(): void {
    this.cache?.stop();
    this.cache = null;
    clearTimeout(this.expiry);
    this.set({ confirmed: false, loading: false, guiding: false });
  }

  /** Deletes the scope's pack from the phone. */
  forget(): void {
    new MarketMapPackCache(this.scope).revoke().catch(() => {});
  }

  /** Takes nothing away while it runs: the map before stays confirmed for its own time. */
  async read(api: MarketMapApi): Promise<void> {
    this.cache?.stop();
    const cache = new MarketMapPackCache(this.scope);
    this.cache = cache;
    const startedAt = clock.monotonic();
    this.set({ loading: true });
    try {
      const answer = fieldsOf(await api.marketMapBundle(this.scope.market, this.scope.business));
      if (answer.market_id !== this.scope.market) throw new Error('MAP_PACK_MARKET_SCOPE_CHANGED');
      const map = answer.state === 'MAP_NOT_CONFIGURED' ? null : await cache.accept(answer);
      if (cache !== this.cache) return;
      const remaining = map
        ? validityMs(map.server_as_of, map.next_validity_boundary) - (clock.monotonic() - startedAt)
        : 0;
      this.show(map, { confirmed: remaining > 0, failed: false, unconfigured: !map });
      if (remaining > 0) this.expiry = setTimeout(() => this.set({ confirmed: false }), remaining);
    } catch (failure) {
      if (cache !== this.cache) return;
      this.set({ confirmed: false });
      if (isRefusal(failure)) this.forget();
      const map = isRefusal(failure) ? null : await cache.lastKnown().catch(() => null);
      if (cache === this.cache) this.show(map, { failed: true, unconfigured: false });
    }
  }

  choose(change: Partial<Trip>): void {
    this.set(({ trip }) => ({ trip: { ...trip, ...change }, route: null }));
  }

  async guide(api: MarketMapApi): Promise<void> {
    const state = this.store.getState();
    const { map, trip } = state;
    if (!map || !canGuide(state)) return;
    const isCurrent = () => this.cache !== null && isSamePlan(map, this.store.getState().map);
    this.set({ guiding: true, failed: false });
    const question = {
      directory_revision: map.directory_revision,
      topology_revision: map.topology_revision,
      from_node: trip.from,
      to_node: trip.to,
      mode: trip.mode,
      required_width_m: withDecimalPoint(trip.width.trim()) || null,
    };
    try {
      const route = guidanceSchema(map).parse(
        await api.marketMapGuidance(map.market_id, question, this.scope.business),
      );
      // Directions for a trip that was changed meanwhile would lead elsewhere.
      if (isCurrent() && this.store.getState().trip === trip) this.set({ route });
    } catch (failure) {
      if (!isCurrent()) return;
      this.set({ route: null, failed: true });
      if (failureStatus(failure) === 409) this.set({ confirmed: false });
      if (isRefusal(failure)) {
        this.forget();
        this.set({ map: null, confirmed: false });
      }
    } finally {
      this.set({ guiding: false });
    }
  }

  private show(map: MarketMap | null, flags: Partial<MarketMapState>): void {
    clearTimeout(this.expiry);
    const { map: old, selected, trip, route } = this.store.getState();
    const node = (id: string) => (map?.nodes.some((each) => each.id === id) ? id : '');
    const kept = map &&
      map.content_sha256 !== old?.content_sha256 && {
        nodePage: 0,
        selected: map.features.some(({ id }) => id === selected) ? selected : null,
        trip: { ...trip, from: node(trip.from), to: node(trip.to) },
      };
    this.set({ map, loading: false, route: isSamePlan(map, old) ? route : null, ...flags, ...kept });
  }
}

export const canGuide = ({ confirmed, guiding, trip }: MarketMapState): boolean =>
  confirmed && !guiding && trip.from !== '' && trip.to !== '';
