/*
 * Draws the plan of the trip as rows on a rail: the pickup, the stops in between and the dropoff.
 * The card reads the pickup and the list of stops, while each stop row and the dropoff row read
 * for themselves whether their action is offered or locked. They all draw through
 * `TripPlannerRow`, which owns the layout and takes its colours from the tone. A stop row also
 * keeps a clock of its own while its wait runs, and hands the time to `formatStopWait` on each
 * render.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { serverNow } from '../../../core_api/server_clock';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { mapColors, orvaTheme, rideColors } from '../../../visual_kit/theme';
import { selectPlaceTexts, selectTripPlanTexts } from '../../map/sheet_texts';
import { passengerStops, stopNameOf, stopStatusOf } from '../../places';
import type { PassengerRideStop } from '../../record/ride_record';
import { useActiveRide, useRideValue } from '../../ride_context';
import { removePassengerStop } from '../../route_edit/change_route';
import { openPassengerRouteEdit } from '../../route_edit/edit_mode';
import { routeActionsLocked, routeActionsOffered, stopRemovalLocked } from '../../route_edit/route_edit_selectors';
import { RideButton } from '../ride_button';
import { rideLook } from '../ride_look';
import { formatStopWait, runningWaitStartMs } from './stop_waits';
import { hasOpenStop, stopIdentity } from './trip_stops';

/**
 * The keys are also the tones a row accepts. `paid` takes the place of `stop` once the wait costs
 * something.
 */
const TONES = {
  pickup: { dot: orvaTheme.accent, label: orvaTheme.accentStrong },
  stop: { dot: mapColors.stop, label: orvaTheme.accentStrong },
  dropoff: { dot: mapColors.dropoff, label: '#fca5a5' },
  paid: { dot: rideColors.alert, label: rideColors.alertText },
} as const;

/** `onAction` is called before a row's action. */
type Actions = { onAction: () => void };

export function TripPlannerCard({ onAction }: Actions) {
  const { t } = useLanguagePreference();
  const pickupText = useRideValue((s) => selectPlaceTexts(s).pickupText);
  const stops = useRideValue(passengerStops);
  // The position serves as the key only for a stop without an identity; otherwise the key follows
  // the stop, so its row keeps its clock when the list shifts.
  return (
    <View style={[rideLook.panel, styles.card]}>
      <Text role="heading" style={styles.title}>
        {t('home.tripPlanner')}
      </Text>
      <TripPlannerRow tone="pickup" label={t('home.pickup')} value={pickupText || t('home.pickup')} />
      {stops.map((stop, index) => (
        <StopRow key={stopIdentity(stop) || `stop-${index}`} stop={stop} onAction={onAction} />
      ))}
      <DropoffRow onAction={onAction} />
    </View>
  );
}

/** The server's time, read again every second while `isTicking`. */
function useNowMs(isTicking: boolean): number {
  const [nowMs, setNowMs] = useState(() => serverNow());
  useEffect(() => {
    // Without a running wait no interval is set, and the time stays at the last reading.
    if (!isTicking) return;
    const tick = () => setNowMs(serverNow());
    // Read at once, since the stored time may date from when the row first appeared. If that was
    // before the wait began, the line would show the full free time until the first interval
    // fires.
    tick();
    const ticker = setInterval(tick, 1000);
    // Runs when the wait ends as well as when the row goes, so no interval outlives its wait.
    return () => clearInterval(ticker);
  }, [isTicking]);
  return nowMs;
}

/**
 * One stop with its wait and its cancel button. The clock's state lives here, so a tick redraws
 * this row and not the whole card.
 */
function StopRow({ stop, onAction }: Actions & { stop: PassengerRideStop }) {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  // `isOffered` decides whether the button is there at all, `isLocked` only disables it. Once
  // every stop is completed, the button is locked too.
  const { isOffered, isLocked } = useRideValue((s) => ({
    isOffered: routeActionsOffered(s).removeStop,
    isLocked: routeActionsLocked(s) || stopRemovalLocked(s) || !hasOpenStop(s),
  }));
  // The clock is a hook and must run on every render, so a stop that isn't waiting passes false
  // instead of skipping the call.
  const wait = formatStopWait(stop, useNowMs(runningWaitStartMs(stop) !== null), t);
  const doneLine = stopStatusOf(stop) === 'completed' ? t('activeRide.stopCompleted') : null;
  // The free countdown goes before the completed text. A paid wait has a line of its own below, so
  // a completed stop with 125 charged seconds shows both that it is completed and what the wait
  // cost.
  const waitLine = wait?.tone === 'free' ? wait.text : doneLine;
  const remove = () => {
    onAction();
    return removePassengerStop(ride);
  };
  return (
    <TripPlannerRow
      tone={wait?.tone === 'paid' ? 'paid' : 'stop'}
      label={t('home.stop')}
      value={stopNameOf(stop) || t('home.requestStop')}
      action={isOffered && <RideButton tone="redTint" label={t('home.cancel')} disabled={isLocked} onPress={remove} />}
    >
      {waitLine !== null && (
        <Text numberOfLines={2} style={styles.meta}>
          {waitLine}
        </Text>
      )}
      {wait?.tone === 'paid' && (
        <Text numberOfLines={2} style={styles.paidWait}>
          {wait.text}
        </Text>
      )}
    </TripPlannerRow>
  );
}

/**
 * The destination with its distance and arrival texts, and the button that opens the route edit
 * for the dropoff.
 */
function DropoffRow({ onAction }: Actions) {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  // Empty parts are dropped before joining, so a lone distance gets no separator, and with neither
  // text the line is left out. The address falls back from the dropoff text to the destination
  // text, and in the row to the plain label.
  const { value, metaText, isOffered, isLocked } = useRideValue((s) => {
    const { dropoffText, destinationText } = selectPlaceTexts(s);
    const { tripPlanDistanceText, tripPlanEtaText } = selectTripPlanTexts(s);
    return {
      value: dropoffText || destinationText,
      metaText: [tripPlanDistanceText, tripPlanEtaText].filter(Boolean).join(' · '),
      isOffered: routeActionsOffered(s).changeDestination,
      isLocked: routeActionsLocked(s),
    };
  });
  const change = () => {
    onAction();
    openPassengerRouteEdit(ride, 'dropoff');
  };
  return (
    <TripPlannerRow
      tone="dropoff"
      label={t('home.dropoff')}
      value={value || t('home.dropoff')}
      action={isOffered && <RideButton label={t('activeRide.change')} disabled={isLocked} onPress={change} />}
    >
      {metaText !== '' && (
        <Text numberOfLines={2} style={styles.meta}>
          {metaText}
        </Text>
      )}
    </TripPlannerRow>
  );
}

/**
 * The layout shared by all rows: the rail with its dot, the texts with `children` beneath the
 * value, and the action at the end.
 */
function TripPlannerRow({
  tone,
  label,
  value,
  action,
  children,
}: {
  tone: keyof typeof TONES;
  label: string;
  value: string;
  action?: ReactNode;
  children?: ReactNode;
}) {
  // The dropoff ends the rail, so it gets neither the line to a next dot nor the space below. A
  // new tone for a last row would have to be added here.
  const isLast = tone === 'dropoff';
  return (
    <View style={rideLook.row}>
      <View style={styles.rail}>
        <View style={[styles.dot, { backgroundColor: TONES[tone].dot }]} />
        {!isLast && <View style={styles.line} />}
      </View>
      <View style={[styles.texts, !isLast && styles.apart]}>
        <Text numberOfLines={1} style={[rideLook.caption, { color: TONES[tone].label }]}>
          {label}
        </Text>
        <Text numberOfLines={2} style={styles.value}>
          {value}
        </Text>
        {children}
      </View>
      <View style={!isLast && styles.apart}>{action}</View>
    </View>
  );
}

/**
 * `line` has no height of its own: by `flex` it fills what the rail has left under the dot.
 */
const styles = StyleSheet.create({
  card: { paddingVertical: 10 },
  title: { marginBottom: 6, color: orvaTheme.text, fontSize: 14, lineHeight: 19, fontWeight: '800' },
  rail: { width: 14, alignItems: 'center', paddingTop: 3 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  line: { flex: 1, width: 2, marginTop: 3, borderRadius: 1, backgroundColor: rideColors.line },
  texts: { flex: 1 },
  apart: { paddingBottom: 8 },
  value: { color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  meta: { color: orvaTheme.accentStrong, fontSize: 13, lineHeight: 18, fontWeight: '600' },
  paidWait: {
    alignSelf: 'flex-start',
    marginTop: 3,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 8,
    backgroundColor: '#5C1A1F',
    color: rideColors.alertText,
    fontSize: 13,
    lineHeight: 18,
    fontWeight: '700',
  },
});
