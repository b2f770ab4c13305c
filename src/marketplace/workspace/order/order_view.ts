import type { ComponentType, ReactNode } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import type { CheckoutProfile, DestinationEntry } from '../../buyer/checkout/destination';
import { isAtReceipt, isPaymentPaused, isPickup, planBlockers } from '../../buyer/order/order_decisions';
import type { TrackingMapProps } from '../../buyer/tracking/tracking_facts';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { orderStage } from '../../ui_kit/format/order_presentation';
import type { Run } from '../engine/page_engine';
import type { OrderFamily } from './order_family';
import type { PanelFacts, Turn } from './turns/buyer_turns';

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
  openProfile: (section: 'contact' | 'addresses') => void;
  details: boolean;
  /** Somebody else's move made it the buyer's turn while the details were open. */
  hasNewTurn: boolean;
  run: Run;
  refresh: () => void;
  toggleDetails: () => void;
  /** The goods of a place are ready for their buyer to come. The panel of that place then leads, and the rest folds. */
  isAtPickup: boolean;
  /** What waits for the buyer, the most pressing first. */
  turns: readonly Turn[];
  /** For whom the order waits otherwise. */
  others: readonly string[];
  /** Leads to the payments, or to what is to be done before. */
  openSettlement: () => void;
  /** Leads to the card that has the turn's button. */
  openTurn: (turn: Turn) => void;
  /** The places whose goods the courier has already. */
  collected?: readonly string[];
  /** For the panels that read for themselves. */
  tell: (facts: (before: PanelFacts) => PanelFacts) => void;
  open: (page: 'goods' | 'problems' | 'orders' | 'basket') => void;
  /** The buttons under the order's money. */
  actions?: ReactNode;
};

export const isUnsettled = ({ busy, pending, stale }: OrderView): boolean => busy || pending || stale;

/** False after a read that showed the order to be somebody else's, or of another revision. */
export const isTrusted = ({ recoveryKind }: OrderView): boolean =>
  !['auth', 'privacy', 'revision'].includes(recoveryKind ?? '');

/** The order that is being prepared is the only one from which the navigation bar leads on. */
export const showsNavigation = ({ order, plan }: OrderFamily, details: boolean): boolean =>
  orderStage(order) === 1 && !isPickup(order) && !details && !isPaymentPaused(order, planBlockers(plan));

export const scopeOf = ({ session, order }: OrderView): string =>
  JSON.stringify([session.actor, session.generation, order.id, order.current_revision]);

/** Who may give the page its title and its bottom button. */
export function surfaceOwners({ order, delivery }: OrderFamily): string[] {
  if (isAtReceipt(order, delivery)) return ['receipt'];
  if (!isPickup(order)) return ['order'];
  const tasks = order.zemra_groups.filter(({ id }) => id);
  return tasks.length === 1 ? tasks.map(({ id }) => `pickup:${id}`) : [];
}
