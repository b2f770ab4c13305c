import type { Point, TownCountry } from '../../town/countries';
import type { StreetRoute } from '../../town/streets';
import type { World } from '../../world';

// Amounts are hundredths of the town's currency; times are milliseconds of the world's clock.

export type PlacedVenue = { groupId: string; id: string; name: string; kind: string; position: Point };

export type SellingPoint = { id: string; label: string; businessId: string; sellerName: string };

/** A line without a point is bought by a market shopper. */
export type PlacedLine = {
  id: string;
  venueId: string;
  point: SellingPoint | null;
  quantity: string;
  amount: number;
  maximum: number;
};

export type Destination = Point & { address: string; instructions: string };

export type PlacedOrder = {
  id: string;
  buyerId: string;
  contextGeneration: number;
  town: TownCountry;
  /** A: the courier is paid ahead. B: the courier is paid back at the door. C: each seller is paid directly. */
  family: 'A' | 'B' | 'C';
  directPointIds: readonly string[];
  /** None for an order that the buyer collects. */
  destination: Destination | null;
  /** None when the buyer receives. */
  recipient: { name: string; timing: string; pays: boolean } | null;
  venues: readonly PlacedVenue[];
  lines: PlacedLine[];
};

export type Portion = {
  id: string;
  /** Rises when its goods change, not with its status. */
  revision: number;
  venueId: string;
  point: SellingPoint;
  status: 'PENDING' | 'ACCEPTED' | 'PREPARING' | 'READY' | 'HANDED_OVER';
};

export type Payment = {
  id: string;
  revision: number;
  kind: 'C_SELLER' | 'A1_PREFUND' | 'B_REIMBURSEMENT' | 'FINAL_SERVICE';
  portionId: string | null;
  /** Set for a replacement, which is paid for by itself. */
  lineId?: string;
  amount: number;
  state: 'DUE' | 'SENT' | 'RECEIVED' | 'PROBLEM';
  problem: string | null;
};

export type Dispute = {
  id: string;
  revision: number;
  family: 'PRE_SENT_PAYMENT' | 'PARTICIPANT_RETURN';
  state: string;
  paymentId: string;
  amount: number;
  claims: Array<{ id: string; amount: number }>;
};

export type Access = { floor: number; suitable_working_elevator: boolean; required_stair_trips: number };

export type Quote = {
  id: string;
  generation: number;
  destination: Destination & Access;
  /** The point as the buyer wrote it: the app accepts only a quote that repeats its texts. */
  askedPoint: { lat: unknown; lon: unknown };
  delivery: number;
  stairs: number;
};

export type Plan = { id: string; revision: number; routeId: string; consented: boolean };

export type Shopper = { id: string; name: string };

/** What a market shopper found for a line that asked for a search. */
export type Candidate = {
  id: string;
  lineId: string;
  state: 'AWAITING_BUYER_DECISION' | 'APPROVED_TO_PURCHASE' | 'BUYER_DECLINED' | 'BUYER_DECISION_EXPIRED';
  deadline: string;
};

/** A market shopper's work at one venue, from the offer on. */
export type Collection = {
  venueId: string;
  shopper: Shopper;
  /** Somebody else may be asked when this one declines. */
  fallback: boolean;
  generation: number;
  revision: number;
  state: 'OFFERED' | 'DECLINED' | 'ACCEPTED' | 'CONSOLIDATED_READY' | 'HANDED_TO_BUYER';
  candidates: Candidate[];
};

export type Courier = { id: string; name: string };

export type Search = {
  token: string;
  state: 'SEARCHING' | 'PERSONAL_WAITING' | 'PERSONAL_WAIT_ENDED' | 'ASSIGNED';
  chosen: Courier | null;
  fallback: boolean;
};

export type AccessChange = {
  id: string;
  floor: number;
  trips: number;
  fee: number;
  deadline: number;
  choice: 'GROUND_LEVEL' | 'PAID_STAIRS' | null;
};

export type Assignment = {
  id: string;
  generation: number;
  missionId: string;
  courier: Courier;
  state: 'PREPARING' | 'DEPARTED_MARKET' | 'AT_DELIVERY_LOCATION' | 'HANDOFF_PENDING' | 'DELIVERED';
  revision: number;
  route: StreetRoute;
  /** When the state began. */
  since: number;
  silentUntil: number;
  access: AccessChange | null;
  /** Set when the courier has entered the receiver's code. */
  confirmationId: string | null;
};

export type Challenge = {
  id: string;
  purpose: 'WILLINGNESS' | 'PAYER_CONSENT' | 'PAYMENT_SENT' | 'HANDOFF';
  /** What is asked, such as "QUOTE:" and its id. A new invitation replaces an open one of the same subject. */
  subject: string;
  terms: object;
  state: 'AWAITING' | 'AFFIRMED' | 'DECLINED' | 'CONSUMED' | 'STALE';
  proof: string;
  deadline: number;
  opened: boolean;
};

export type OrderLife = PlacedOrder & {
  revision: number;
  cancelled: boolean;
  portions: Portion[];
  collections: Collection[];
  payments: Payment[];
  disputes: Dispute[];
  /** What the courier has earned beyond the quote. */
  extraWork: number;
  /** The newest first. */
  quotes: Quote[];
  agreement: { quote: Quote; acceptedAt: string } | null;
  /** Of the terms on which payment routes are offered. A change ends the plan that was made on them. */
  routeRevision: number;
  plan: Plan | null;
  search: Search | null;
  assignment: Assignment | null;
  willingness: 'PENDING' | 'AFFIRMED' | 'DECLINED';
  /** Subjects to which a paying recipient has agreed. */
  consents: Set<string>;
  challenges: Challenge[];
  /** Blocker codes of other subjects, such as a refused line. The courier doesn't leave while there is one. */
  holds: Set<string>;
  /** Points that a person works; the played seller keeps away from them. */
  workedPoints: Set<string>;
  paused: boolean;
  pace: number;
};

/** What happens to each order after its goods were agreed. */
export class OrderLives {
  private held = new Map<string, OrderLife>();
  private listeners: Array<(life: OrderLife) => void> = [];

  constructor(private world: World) {}

  begin(placed: PlacedOrder): OrderLife {
    const portions = new Map<string, Portion>();
    for (const { point, venueId } of placed.lines) {
      if (!point || portions.has(point.id)) continue;
      portions.set(point.id, { id: this.world.random.uuid(), revision: 1, venueId, point, status: 'PENDING' });
    }
    const life: OrderLife = {
      ...placed,
      revision: 1,
      cancelled: false,
      portions: [...portions.values()],
      collections: [],
      payments: [],
      disputes: [],
      extraWork: 0,
      quotes: [],
      agreement: null,
      routeRevision: 1,
      plan: null,
      search: null,
      assignment: null,
      willingness: placed.recipient ? 'PENDING' : 'AFFIRMED',
      consents: new Set(),
      challenges: [],
      holds: new Set(),
      workedPoints: new Set(),
      paused: false,
      pace: 1,
    };
    this.held.set(life.id, life);
    this.changed(life);
    return life;
  }

  get(orderId: string): OrderLife | undefined {
    return this.held.get(orderId);
  }

  /** The oldest first. */
  all(): OrderLife[] {
    return [...this.held.values()];
  }

  listen(listener: (life: OrderLife) => void): void {
    this.listeners.push(listener);
  }

  changed(life: OrderLife): void {
    for (const listener of this.listeners) listener(life);
  }

  /** For a change of what was agreed: decisions that name the old revision are refused from now on. */
  revised(life: OrderLife): void {
    life.revision += 1;
    for (const challenge of life.challenges) if (challenge.state === 'AWAITING') challenge.state = 'STALE';
    this.changed(life);
  }
}

const create = (world: World) => new OrderLives(world);
export const orderLives = (world: World): OrderLives => world.part(create);

export const sumOf = (amounts: readonly number[]): number => amounts.reduce((sum, amount) => sum + amount, 0);

export const goodsTotal = (life: OrderLife): number => sumOf(life.lines.map((line) => line.amount));
export const goodsMaximum = (life: OrderLife): number => sumOf(life.lines.map((line) => line.maximum));

export const linesOf = (life: OrderLife, portion: Portion): PlacedLine[] =>
  life.lines.filter((line) => line.point?.id === portion.point.id);

export const isPrepared = ({ status }: Portion): boolean => status === 'READY' || status === 'HANDED_OVER';
