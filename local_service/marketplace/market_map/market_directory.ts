/*
 * Keeps what is closed in one market and answers three questions about its fixed plan: the whole
 * directory as a signed-off snapshot, the way between two nodes, and what a scanned location code
 * stands for. The plan is drawn once in the constructor; afterwards only the set of closed
 * features and the revision change, both through setClosed. Each answer carries the revision, and
 * guidance refuses a reader whose revision is no longer current. directoryOf hands out the same
 * directory for a market each time, so closures last from one request to the next.
 */
import type { Fields } from '../../../src/toolkit/lenient_values';
import { positionDistanceMeters } from '../../../src/toolkit/points';
import { Refusal } from '../../refusal';
import { sha256 } from '../../sha256';
import type { World } from '../../world';
import { inLanguage, namesOf } from '../goods/products';
import { conflict, missing, requireSame } from '../order_life/requests';
import { type Bazaar, bazaarOf, type Market } from './bazaar';

type Node = Bazaar['nodes'][number];
/**
 * A way from the start to node, with metres as the sum over its legs.
 */
type Walk = { node: Node; metres: number; legs: Array<{ edge_id: string; to: Node; metres: number }> };

const VALID_MS = 300_000;
const METRES = namesOf('m|м|м|m|m');

const newDirectories = () => new Map<string, MarketDirectory>();

/** What a market tells everybody of its places. Closing one raises the revision. */
export class MarketDirectory {
  readonly plan: Bazaar;
  private readonly closed = new Set<string>();
  private revision = 1;

  constructor(
    private readonly world: World,
    private readonly market: Market,
  ) {
    this.plan = bazaarOf(market);
  }

  /**
   * The revision rises on every call, even when the place was already in that state, so readers
   * have to fetch the bundle again before asking for directions.
   */
  setClosed(featureId: string, closed: boolean): void {
    if (closed) this.closed.add(featureId);
    else this.closed.delete(featureId);
    this.revision += 1;
  }

  codeOf(featureId?: string): string {
    // Without a feature the market's id stands in both places: a market m1 gives
    // ORVA:MAP:1:MARKET:m1:m1, and its feature f1 gives ORVA:MAP:1:LOCATION:m1:f1.
    return `ORVA:MAP:1:${featureId ? 'LOCATION' : 'MARKET'}:${this.market.id}:${featureId ?? this.market.id}`;
  }

  bundle() {
    const { market, plan, world } = this;
    // Kept as text because the digest and the size below describe exactly this string; serializing
    // it again could change both. The size counts bytes, and a Cyrillic letter takes two. The
    // generation covers the binding alone, so it changes with the revision.
    const content_json = JSON.stringify({
      format_version: 1,
      ...this.binding(),
      private_work_data: false,
      catalogue_included: false,
      projection: 'PUBLIC_INFRASTRUCTURE',
      business_id: null,
      ...plan,
      closures: [...this.closed].map((feature_id) => ({ feature_id })),
    });
    return {
      ...this.binding(),
      state: 'CURRENT_DIRECTORY_SNAPSHOT',
      content_json,
      content_sha256: sha256(content_json),
      byte_size: Buffer.byteLength(content_json),
      generation: sha256(JSON.stringify(this.binding())),
      server_as_of: world.clock.iso(),
      next_validity_boundary: world.clock.iso(VALID_MS),
      authorizes_handoff: false,
      authorizes_arrival: false,
      market: { name: market.name, country_code: market.town.countryCode },
      feature_states: Object.fromEntries(plan.features.map(({ id }) => [id, { state: this.stateOf(id) }])),
      attribution: [`© ${market.name}`],
    };
  }

  /** The signs keep their own language; what the server says itself is in the reader's. */
  guidance(asked: Fields, language: string) {
    // market_id is left out of the comparison, so the request has to repeat just the two
    // revisions.
    const { market_id, ...revisions } = this.binding();
    requireSame(asked, revisions, 'MAP_DIRECTORY_REVISION_STALE');
    const [from, to] = [asked.from_node, asked.to_node].map((id) => this.plan.nodes.find((node) => node.id === id));
    if (!from || !to) throw missing('MAP_NODE_NOT_FOUND');
    const width = Number(asked.required_width_m ?? 0);
    // Written as a negation so that NaN is refused too: "abc" becomes NaN, and NaN >= 0 is false.
    // A missing width counts as 0 and lets every edge through.
    if (!(width >= 0)) throw new Refusal(422, { code: 'MAP_WIDTH_INVALID' });
    // With a width of 2 the rows at 1.5 metres drop out and the aisles remain. Null means that no
    // way exists and gives LANDMARK_ONLY, while an empty list means start and goal are the same
    // and still counts as VERIFIED_PATH.
    const legs = this.shortestWalk(from, to, (edge) => edge.width_m >= width && (asked.mode === 'WALK' || !edge.steps));
    return {
      ...this.binding(),
      route_is_business_authority: false,
      state: legs ? 'VERIFIED_PATH' : 'LANDMARK_ONLY',
      steps: (legs ?? []).map((leg) => ({
        edge_id: leg.edge_id,
        direction: `${Math.round(leg.metres)} ${inLanguage(METRES, language)} → ${leg.to.label}`,
      })),
      coordinates: legs ? [from.position, ...legs.map((leg) => leg.to.position)] : [],
    };
  }

  resolve(code: string) {
    // The code isn't taken apart. It is compared, ignoring case, with the codes this market would
    // issue, so another market's code matches nothing. When only the market's own code matches,
    // feature stays undefined and the market's values fill the answer.
    const isCodeOf = (featureId?: string) => this.codeOf(featureId).toLowerCase() === code.toLowerCase();
    const feature = this.plan.features.find(({ id }) => isCodeOf(id));
    if (!feature && !isCodeOf()) throw conflict('PUBLIC_LOCATION_NOT_FOUND');
    const { id, name, address } = this.market;
    return {
      status: 'PUBLIC_LOCATION_GUIDANCE_ONLY',
      mutation_performed: false,
      location: {
        ...this.binding(),
        object_id: feature?.id ?? id,
        object_type: feature ? 'LOCATION' : 'MARKET',
        server_as_of: this.world.clock.iso(),
        name: feature?.label ?? name,
        address_text: address,
        market_name: name,
        authorizes_membership: false,
        authorizes_arrival: false,
        authorizes_handoff: false,
        authorizes_payment: false,
        stock_changed: false,
        geometry: feature?.geometry ?? null,
        feature,
        availability: { state: this.stateOf(feature?.id ?? id) },
      },
    };
  }

  private binding() {
    // Both revisions are the same counter, so closing a place makes them rise together.
    return { market_id: this.market.id, directory_revision: this.revision, topology_revision: this.revision };
  }

  private stateOf(featureId: string) {
    return this.closed.has(featureId) ? 'CLOSED' : 'OPEN_VERIFIED';
  }

  /**
   * Dijkstra's search. Closed nodes never enter unreached, so walks lead around them, and a closed
   * start or goal gives null. With stalls B-1 to B-3 and B-2 closed, B-1 to B-3 takes 160 metres
   * through row A (12 + 20 + 72 + 20 + 36) instead of 24.
   */
  private shortestWalk(from: Node, to: Node, isPassable: (edge: Bazaar['edges'][number]) => boolean) {
    const unreached = new Map(
      this.plan.nodes.filter((node) => !this.closed.has(node.feature_id)).map((node) => [node.id, node]),
    );
    const walks: Walk[] = [{ node: from, metres: 0, legs: [] }];
    // Sorted with the longest first, so pop takes the shortest walk so far.
    for (let walk = walks.pop(); walk; walk = walks.sort((a, b) => b.metres - a.metres).pop()) {
      const { node, legs } = walk;
      // delete returns false for a node that a shorter walk has already reached, and for a closed
      // one.
      if (!unreached.delete(node.id)) continue;
      // Tested on taking a walk, not on adding it, because only then is no shorter one left.
      if (node === to) return legs;
      for (const edge of this.plan.edges.filter(isPassable)) {
        const ends = [edge.from_node, edge.to_node];
        // The present node has just left unreached, so the one found is the other end. This also
        // lets an edge be walked both ways.
        const next = ends.includes(node.id) && ends.map((id) => unreached.get(id)).find(Boolean);
        if (!next) continue;
        const metres = positionDistanceMeters(node.position, next.position);
        walks.push({
          node: next,
          metres: walk.metres + metres,
          legs: [...legs, { edge_id: edge.id, to: next, metres }],
        });
      }
    }
    return null;
  }
}

export function directoryOf(world: World, market: Market): MarketDirectory {
  const directories = world.part(newDirectories);
  // Only the first call for a market id builds the directory; a new one each time would lose the
  // closures and start again at revision 1.
  const directory = directories.get(market.id) ?? new MarketDirectory(world, market);
  directories.set(market.id, directory);
  return directory;
}
