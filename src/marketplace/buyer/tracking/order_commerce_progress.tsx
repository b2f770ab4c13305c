/*
 * Shows a buyer how the order is getting on, from the snapshots that useTracking delivers. Each
 * snapshot is turned into facts for the current moment, and the facts decide which notices appear.
 * The compact form returns bare notices, while the full one is a card with the map and, on
 * request, the stops. Apart from drawing, it reports the groups whose goods have been collected to
 * the parent.
 */
import { type ComponentType, useEffect, useEffectEvent } from 'react';
import { fillText } from '../../../localisation/fill_text';
import type { AppLanguage } from '../../../localisation/languages';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import type { OrderTrackingSnapshot, TrackingAPI } from './order_tracking';
import { compactNotices, fullNotices, type TrackingMapProps, trackingFacts } from './tracking_facts';
import { humanGroupState, type TrackingKey, trackingText, waitingClock } from './tracking_text';
import { useTracking } from './use_tracking';

type Props = {
  MapComponent: ComponentType<TrackingMapProps>;
  /** In the buyer's language; the server's read has them in one language only. */
  venueNames?: Readonly<Record<string, string>>;
  order: {
    id: string;
    current_revision: number;
    assignment_reference?: { id?: string | null } | null;
    data: { delivery?: { country_code?: string | null } | null };
  };
  api: TrackingAPI;
  scope: string;
  enabled: boolean;
  language: AppLanguage;
  t: Translate;
  details?: boolean;
  compact?: boolean;
  isBuyersTurn?: boolean;
  /** Hears of the places whose goods the courier has. */
  onCollected?: (groups: readonly string[]) => void;
};

/**
 * A completed group counts as collected too, so a group doesn't drop out of the report when it
 * moves on from COLLECTED.
 */
const COLLECTED = ['COLLECTED', 'COMPLETED'];
const collectedGroups = ({ groups }: OrderTrackingSnapshot) =>
  (groups ?? []).filter(({ state }) => COLLECTED.includes(state ?? '')).map(({ group_id }) => group_id);

export function OrderCommerceProgress(props: Props) {
  const { MapComponent, order, language, t, details = false, compact = false } = props;
  const { state, nowMs } = useTracking(props);
  const title = trackingText(language, 'title');
  const value = state?.value;
  // As text, since each read brings a new list.
  const collected = value && JSON.stringify(collectedGroups(value));
  // Calls the onCollected of the latest render, so a parent that passes a new function each time
  // doesn't set off the effect again.
  const tell = useEffectEvent((groups: string) => props.onCollected?.(JSON.parse(groups)));
  // Runs when the text of the list changes, not at each poll. An empty list is the text '[]',
  // which is truthy, so the parent also hears that nothing has been collected yet. With no
  // snapshot there is nothing to tell.
  useEffect(() => {
    if (collected) tell(collected);
  }, [collected]);
  // No snapshot means either that the first read is still under way or that it failed. The compact
  // form stays empty while loading and speaks up only on failure.
  if (!value) {
    const isLoading = !state || state.loading;
    const notice = <Notice text={trackingText(language, isLoading ? 'loading' : 'unavailable')} />;
    if (compact) return isLoading ? null : notice;
    return <Card title={title}>{notice}</Card>;
  }

  // Keeps the order and length of the server's list, which Stops relies on. A venue without a
  // translated name keeps the server's.
  const groups = (value.groups ?? []).map((group) => ({
    ...group,
    name: props.venueNames?.[group.venue_id] ?? group.name,
  }));
  const facts = trackingFacts(value, state, nowMs);
  // The fallbacks fill texts that don't use them: the estimate's notice is listed only when there
  // are minutes, and the wait's only while time is left.
  const fields = { n: facts.etaMinutes ?? '', time: waitingClock(facts.waitLeft ?? 0) };
  const notices = (keys: TrackingKey[]) =>
    keys.map((key) => <Notice key={key} ticks={key === 'wait'} text={fillText(trackingText(language, key), fields)} />);
  // The compact form leaves before the map is built.
  if (compact) return notices(compactNotices(facts, Boolean(order.assignment_reference?.id), props.isBuyersTurn));
  return (
    <Card title={title}>
      {facts.stale && notices(['stale'])}
      <SteadyMap
        MapComponent={MapComponent}
        country={order.data.delivery?.country_code ?? ''}
        venues={groups}
        route={facts.route}
        destination={value.destination}
        courier={facts.courier}
        t={t}
      />
      {notices(fullNotices(facts))}
      {details && <Stops value={value} groups={groups} t={t} />}
    </Card>
  );
}

/** The notices beside it count seconds. While none of its own values has changed, the map isn't drawn anew. */
function SteadyMap({
  MapComponent,
  country,
  venues,
  route,
  destination,
  courier,
  t,
}: TrackingMapProps & Pick<Props, 'MapComponent'>) {
  return <MapComponent {...{ country, venues, route, destination, courier, t }} />;
}

type Groups = NonNullable<OrderTrackingSnapshot['groups']>;

function Stops({ value, groups, t }: { value: OrderTrackingSnapshot; groups: Groups; t: Translate }) {
  // The label is looked up among the server's own names, and the index found there is used in the
  // translated list. If the label equals the first group's server name, index 0 gives that group's
  // name in the buyer's language. An address matches no group, the index is -1, and the label
  // itself is shown.
  const label = value.next_stop?.label;
  // The next stop is a venue, which the server names in one language only, or the buyer's address.
  const stop = groups[value.groups?.findIndex(({ name }) => name === label) ?? -1]?.name || label;
  // The total is the length of the list of groups, while the collected count is the server's own
  // figure, taken as 0 when absent.
  const counts = { collected: value.collected_venue_count ?? 0, total: groups.length };
  return (
    <>
      <Value title={t('kelvo.recipient')} value={value.destination?.address} />
      {stop ? <Value title={t('kelvo.map.nextStop')} value={stop} /> : null}
      <Notice text={fillText(t('kelvo.map.collected'), counts)} />
      {groups.map((group) => (
        <Card key={group.group_id} title={group.name}>
          <Notice text={humanGroupState(group.state, t)} />
          <Blockers values={group.current_availability?.blockers} t={t} />
        </Card>
      ))}
    </>
  );
}
