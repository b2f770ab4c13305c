import type { ComponentType, ReactNode } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import type { CheckoutProfile, DestinationEntry } from '../../buyer/checkout/destination';
import type { OrderExpense } from '../../buyer/history/expense_record';
import { isAtReceipt, isPaymentPaused, isPickup, planBlockers } from '../../buyer/order/order_decisions';
import type {
  Delivery,
  FollowedOrder,
  ParticipantPayments,
  PlanRead,
  ServiceQuote,
} from '../../buyer/order/order_reads';
import type { RefusalResolution } from '../../buyer/problems/refusal_records';
import type { RecipientProjection } from '../../buyer/recipient/recipient_records';
import type { TrackingMapProps } from '../../buyer/tracking/tracking_facts';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { orderStage } from '../../ui_kit/format/order_presentation';
import type { Run } from '../engine/page_engine';

/** One read of an order. A record that the server doesn't have yet is null. */
export type OrderFamily = {
  order: FollowedOrder;
  /** Only the order itself could be read: nothing is known of the records below. */
  partial: boolean;
  recipient: RecipientProjection | null;
  expenses: OrderExpense | null;
  quotes: readonly ServiceQuote[];
  plan: PlanRead | null;
  participant: ParticipantPayments | null;
  refusal: RefusalResolution | null;
  delivery: Delivery | null;
};

/** What the workspace hands the page of one order. */
export type OrderView = OrderFamily & {
  api: KelvoAPI;
  watchProtocol?: ProtocolWatch;
  MapComponent: ComponentType<TrackingMapProps>;
  language: AppLanguage;
  t: Translate;
  session: { actor: string | null; generation: number | null; active: boolean };
  busy: boolean;
  pending: boolean;
  stale: boolean;
  /** Of the last read that failed. */
  recoveryKind: string | null;
  readEpoch: number;
  personProfile: CheckoutProfile | null;
  destination: DestinationEntry;
  setDestination: (change: (before: DestinationEntry) => DestinationEntry) => void;
  details: boolean;
  run: Run;
  refresh: () => void;
  toggleDetails: () => void;
  open: (page: 'goods' | 'problems' | 'orders' | 'basket') => void;
  /** The buttons under the order's money. */
  actions?: ReactNode;
};

export const isUnsettled = ({ busy, pending, stale }: OrderView): boolean => busy || pending || stale;

/** False after a read that showed the order to be somebody else's, or of another revision. */
export const isTrusted = ({ session, recoveryKind }: OrderView): boolean =>
  session.active && !['auth', 'privacy', 'revision'].includes(recoveryKind ?? '');

/** The order that is being prepared is the only one from which the navigation bar leads on. */
export const showsNavigation = ({ order, plan }: OrderFamily, details: boolean): boolean =>
  orderStage(order) === 1 && !isPickup(order) && !details && !isPaymentPaused(planBlockers(plan));

export const scopeOf = ({ session, order }: OrderView): string =>
  JSON.stringify([session.actor, session.generation, order.id, order.current_revision]);

/** Who may give the page its title and its bottom button. */
export function surfaceOwners({ order, delivery }: OrderFamily): string[] {
  if (isAtReceipt(order, delivery)) return ['receipt'];
  if (!isPickup(order)) return ['order'];
  const tasks = order.zemra_groups.filter(({ id }) => id);
  return tasks.length === 1 ? tasks.map(({ id }) => `pickup:${id}`) : [];
}
