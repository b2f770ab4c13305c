/*
 * Draws the step that confirms the venue. Name, address and coordinates are shown from the venue
 * that was read and cannot be edited here; a button notes that venue's revision in the step. The
 * contact phone and the evidence of the location are the step's own edits.
 */
import { venueName } from '../../../discovery/places/commerce_search';
import { Button } from '../../../ui_kit/controls/button';
import { Value } from '../../../ui_kit/controls/value';
import { languageFromT } from '../../../ui_kit/copy/language_from_t';
import { Documents, StepText } from './step_controls';
import type { StepView } from './step_view';

export function VenueStep(view: StepView) {
  const { wizard, state, t } = view;
  // Null until the page has been read, so the rows below must cope with missing values.
  const { venue } = state;
  const location = venue?.venue_facts?.physical_location;
  return (
    <>
      <Value title={t('kelvo.map.venue')} value={venueName(venue, languageFromT(t))} userText />
      <Value title={t('kelvo.address')} value={venue?.address} userText />
      <Value title={t('kelvo.latitude')} value={location?.latitude} />
      <Value title={t('kelvo.longitude')} value={location?.longitude} />
      <Button
        secondary
        title={t('kelvo.partner.useCurrentVenue')}
        onPress={() => wizard.change({ directory_revision: venue?.revision })}
      />
      <StepText view={view} name="contact_phone" textKey="kelvo.partner.contactPhone" />
      <Documents view={view} step="VENUE" />
    </>
  );
}
