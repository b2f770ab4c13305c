/*
 * Draws a point's venue as one long page from a view that already holds a loaded workspace, so
 * nothing here reads or waits. The upper part, down to public payment, stays in both views, and
 * the seller's cards follow while `state.asBuyer` is false. Typed text and presses go to the page
 * object inside `view`, and the changed state comes back as props on the next draw.
 */
import { venueName } from '../../discovery/places/commerce_search';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import {
  Availability,
  CapabilityToggles,
  CorrectionInput,
  DeclarationStatus,
  EarlierCorrections,
  Hours,
  PlaceCorrection,
  PublicPayment,
  VenueMap,
  type VenueView,
  venueButtons,
} from './venue_parts';

/** All sections at once. */
export function PlainVenue(view: VenueView) {
  const { state, workspace, language, t } = view;
  const { venue, pickup } = workspace;
  // Built anew on each draw, because the disabled flags come from this draw's state. Touching a
  // toggle, for instance, disables the propose button while its card stays in place.
  const buttons = venueButtons(view);
  return (
    <>
      <VenueMap {...view} />
      <Value title={t('kelvo.map.venue')} value={venueName(venue, language)} />
      <Value title={t('kelvo.address')} value={venue.address} />
      <Availability {...view} />
      <Button {...buttons.asBuyer} />
      <Hours {...view} />
      <Value title={t('kelvo.partner.pickup')} value={pickup?.label} />
      <Value title={t('kelvo.instructions')} value={pickup?.instructions} />
      <Value title={t('kelvo.store.access')} value={venue.venue_facts?.access_facts} />
      <PublicPayment {...view} />
      {!state.asBuyer && (
        <>
          {state.capabilities && (
            <Card title={t('kelvo.store.paymentSetup')}>
              <Notice text={t('kelvo.store.paymentReview')} />
              <CapabilityToggles {...view} />
              <Button {...buttons.declare} />
              <DeclarationStatus {...view} />
            </Card>
          )}
          {workspace.can_propose && (
            <Card title={t('kelvo.store.proposeCorrection')}>
              <PlaceCorrection {...view} />
              <CorrectionInput view={view} name="access_facts" />
              <CorrectionInput view={view} name="pickup_instructions" />
              <Button {...buttons.propose} />
              <Button {...buttons.discard} />
            </Card>
          )}
          {state.submitted && <Notice text={t('kelvo.store.correctionPending')} />}
          <EarlierCorrections {...view} />
        </>
      )}
    </>
  );
}
