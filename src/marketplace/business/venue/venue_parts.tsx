// What both looks of the venue's page draw.

import { type ComponentType, Fragment } from 'react';
import type { CommerceMapProps } from '../../discovery/map/commerce_map_props';
import { venueName } from '../../discovery/places/commerce_search';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Status } from '../../ui_kit/controls/status';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { codeText } from '../../ui_kit/format/status_text';
import type { ButtonProps } from '../../ui_kit/looks/control_props';
import type { DayHours } from '../point_page/hours';
import type { PointPageProps } from '../seller_page';
import { mayDeclare, mayPropose, shownToggles, type VenuePage, type VenueState } from './venue_page';
import { CAPABILITIES, type CorrectionField, type VenueWorkspaceRecord } from './venue_records';

/**
 * `MapComponent` is optional; without one the page has no map and the rest is drawn as usual.
 */
export type VenueProps = PointPageProps & { canPayments: boolean; MapComponent?: ComponentType<CommerceMapProps> };
/**
 * What the sections get: the workspace is no longer nullable here, so a view can be made only
 * after a successful read.
 */
export type VenueView = VenueProps & { page: VenuePage; state: VenueState; workspace: VenueWorkspaceRecord };

/**
 * Both looks can take their buttons from here and so share the conditions. Propose and declare use
 * the same checks that the page repeats before sending, and discard is disabled during a write,
 * when `discard` would do nothing. `satisfies` checks each entry as button props and keeps the
 * keys known, so a misspelt name doesn't compile.
 */
export const venueButtons = ({ page, state, t }: VenueView) =>
  ({
    asBuyer: {
      title: t('kelvo.store.viewAsBuyer'),
      secondary: true,
      // Set directly on the store, not as an edit: changing the view leaves typed text as it is
      // and works while a result is unresolved.
      onPress: () => page.set({ asBuyer: !state.asBuyer }),
    },
    propose: { title: t('kelvo.store.submitCorrection'), disabled: !mayPropose(state), onPress: page.submitCorrection },
    declare: {
      title: t('kelvo.store.saveCapabilities'),
      disabled: !mayDeclare(state),
      onPress: page.declareCapabilities,
    },
    discard: { title: t('kelvo.store.discard'), secondary: true, disabled: state.writing, onPress: page.discard },
  }) satisfies Record<string, ButtonProps>;

export function VenueMap({ MapComponent, business, workspace: { venue }, language, t }: VenueView) {
  // Undefined when the venue has no facts or no location. The venue is still handed to the map,
  // selected but without a position.
  const position = venue.venue_facts?.physical_location;
  const venues = [{ venue_id: venue.id, name: venueName(venue, language), position }];
  return (
    MapComponent && <MapComponent country={business.country_code ?? ''} venues={venues} selected={venue.id} t={t} />
  );
}

export function Availability({ workspace: { availability }, t }: VenueView) {
  // Anything other than OPEN or CLOSED, a missing availability included, is shown as UNKNOWN, so a
  // new state from the service doesn't ask for a text that isn't there.
  const state = availability?.state;
  return (
    <>
      <Notice text={t(`kelvo.map.open.${state === 'OPEN' || state === 'CLOSED' ? state : 'UNKNOWN'}`)} />
      <Blockers values={availability?.blockers} t={t} />
    </>
  );
}

/**
 * One day may have several spans, so the key joins day and opening time: 9:00–13:00 and
 * 14:00–18:00 on the same day stay apart. An empty list says that the hours are unknown, not that
 * the point is closed.
 */
function HoursCard({ title, hours, t }: { title: string; hours: readonly DayHours[]; t: Translate }) {
  return (
    <Card title={title}>
      {hours.map(({ day, opens, closes }) => (
        <Value key={`${day} ${opens}`} title={t(`kelvo.map.day.${day}`)} value={`${opens}–${closes}`} />
      ))}
      {hours.length === 0 && <Notice text={t('kelvo.map.open.UNKNOWN')} />}
    </Card>
  );
}

export function Hours({ workspace, t }: VenueView) {
  // The two kinds of hours differ when missing. Without operating hours the card is still drawn
  // and says unknown; without fulfillment hours there is no card. An empty fulfillment list does
  // get a card, since an empty array is truthy.
  const { operating_hours = [], fulfillment_hours } = workspace.venue.venue_facts ?? {};
  return (
    <>
      <HoursCard title={t('kelvo.map.hours')} hours={operating_hours} t={t} />
      {fulfillment_hours && <HoursCard title={t('kelvo.store.fulfillmentHours')} hours={fulfillment_hours} t={t} />}
    </>
  );
}

/**
 * Shows the methods that the workspace reports as public, not the toggles, so an unsent or
 * unreviewed declaration doesn't appear here by itself.
 */
export function PublicPayment({ workspace: { public_payment_methods: methods }, t }: VenueView) {
  return (
    <Card title={t('kelvo.store.publicPayment')}>
      {methods.map(({ method }) => (
        <Notice key={method} text={codeText(t, 'kelvo.map.filter.', method)} />
      ))}
      {methods.length === 0 && <Notice text={t('kelvo.empty')} />}
      <Notice text={t('kelvo.store.paymentHelp')} />
    </Card>
  );
}

/**
 * Each switch reports its own kind alone and `page.toggle` merges it with the rest. They are
 * disabled under the same two conditions under which the page ignores an edit.
 */
export function CapabilityToggles({ page, state, t }: VenueView) {
  const toggles = shownToggles(state);
  return CAPABILITIES.map((kind) => (
    <Toggle
      key={kind}
      title={t(`kelvo.store.capability.${kind}`)}
      value={toggles[kind]}
      disabled={state.writing || state.unresolved}
      onChange={(isOn) => page.toggle({ [kind]: isOn })}
    />
  ));
}

/**
 * Draws nothing until a review has a decision, so a declaration still waiting has no status here.
 */
export function DeclarationStatus({ state, t }: VenueView) {
  const decision = state.capabilities?.current?.data.review?.decision;
  return decision ? <Status value={decision} t={t} /> : null;
}

type InputProps = { view: VenueView; name: CorrectionField; placeholder?: string };

/**
 * Shows the typed text, not the current fact, so a field is empty until it is touched. Emptying it
 * again doesn't ask for the fact to be removed: blank fields are left out of the proposal.
 */
export function CorrectionInput({ view: { page, state, t }, name, placeholder }: InputProps) {
  return (
    <Field
      title={t(`kelvo.store.correction.${name}`)}
      value={state.edits?.[name]}
      number={name === 'latitude' || name === 'longitude'}
      placeholder={placeholder}
      onChange={(text) => page.correct({ [name]: text })}
    />
  );
}

/**
 * Latitude and longitude are separate edits but are sent as one location, so filling in just one
 * of them is refused on submit.
 */
export function PlaceCorrection(view: VenueView) {
  return (
    <>
      <Notice text={view.t('kelvo.store.correctionHelp')} />
      <CorrectionInput view={view} name="address" />
      <CorrectionInput view={view} name="latitude" />
      <CorrectionInput view={view} name="longitude" />
    </>
  );
}

/**
 * A correction without a decision, whether null, missing or empty, is shown as NEEDS_REVIEW. `||`
 * is used because `??` would let the empty text through.
 */
export function EarlierCorrections({ workspace, t }: VenueView) {
  return workspace.corrections.map(({ id, decision, review }) => (
    <Fragment key={id}>
      <Status value={decision || 'NEEDS_REVIEW'} t={t} />
      <Value title={t('kelvo.store.correctionReason')} value={review?.reason} userText />
    </Fragment>
  ));
}
