/*
 * Shows a business its own venue, either as a summary, as a form for proposing corrections, or as
 * its payment declaration. BusinessVenue picks the section from view.state and passes the whole
 * view on, so that all parts work on the same page, state and workspace. Buttons come ready-made
 * from venueButtons, and rows move between sections through page.openSection. In the buyer's view
 * only the summary can appear, without its editing rows.
 */
import { StyleSheet, View } from 'react-native';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { venueName } from '../../discovery/places/commerce_search';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { businessFormCopy } from '../../ui_kit/copy/business/business_page_copy';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import type { DayHours } from '../point_page/hours';
import { SectionRow } from '../point_page/section_row';
import { venueText } from './venue_copy';
import { isUnsaved } from './venue_page';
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

/**
 * A value of spaces only counts as missing and gives way to the fallback. Any other value is shown
 * as it is, untrimmed.
 */
function Fact({ label, value, fallback }: { label: string; value: string | null | undefined; fallback: string }) {
  return (
    <View style={styles.fact}>
      <OrvaText style={businessStyles.label}>{label}</OrvaText>
      <OrvaText style={businessStyles.choiceText}>{value?.trim() ? value : fallback}</OrvaText>
    </View>
  );
}

function Summary(view: VenueView) {
  const { page, state, workspace, point, canPayments, language, t } = view;
  const { venue, pickup } = workspace;
  // Binding the language first lets the calls below name only the text: text('noAddress') runs
  // venueText(language, 'noAddress').
  const text = venueText.bind(null, language);
  // Two controls use this: the arrangements row, and the proposal button that needs can_propose.
  // The row opens the section without that right, and Correction then shows the facts without
  // inputs.
  const openCorrection = () => page.openSection('correction');
  const { asBuyer } = venueButtons(view);
  // The title falls back to the venue's name when the point has no label. In the buyer's view the
  // rows that open other sections are gone and the advanced group is inactive. The main button's
  // own title comes after the spread, so there it replaces the one from venueButtons with the way
  // back.
  return (
    <>
      <SectionRow
        icon="store"
        title={point.label || venueName(venue, language)}
        subtitle={venueName(venue, language)}
      />
      <Fact label={shoppingCopy(language, 'address')} value={venue.address} fallback={text('noAddress')} />
      <Fact label={text('collection')} value={pickup?.instructions} fallback={text('noInstructions')} />
      {!state.asBuyer && (
        <>
          <SectionRow
            icon="clock"
            title={text('arrangements')}
            subtitle={text('arrangementsHint')}
            onPress={openCorrection}
          />
          {canPayments && (
            <SectionRow
              icon="wallet"
              title={text('payment')}
              subtitle={text('paymentHint')}
              onPress={() => page.openSection('payment')}
            />
          )}
          {workspace.can_propose && (
            <Button secondary title={t('kelvo.store.proposeCorrection')} onPress={openCorrection} />
          )}
        </>
      )}
      <BusinessPrimaryAction heading={text('myPoint')} intent={JSON.stringify([state.asBuyer, venue.revision])}>
        <Button {...asBuyer} title={state.asBuyer ? text('myPoint') : asBuyer.title} />
      </BusinessPrimaryAction>
      <BusinessAdvanced active={!state.asBuyer}>
        <VenueMap {...view} />
        <Availability {...view} />
        <Value title={t('kelvo.partner.pickup')} value={pickup?.label} userText />
        <Value title={t('kelvo.store.access')} value={venue.venue_facts?.access_facts} userText />
        <Hours {...view} />
        <PublicPayment {...view} />
      </BusinessAdvanced>
    </>
  );
}

function Correction(view: VenueView) {
  const { state, workspace, language, t } = view;
  const { venue, pickup } = workspace;
  // Venue facts may be missing. The empty object keeps the destructuring from throwing and leaves
  // both kinds of hours undefined.
  const { operating_hours, fulfillment_hours } = venue.venue_facts ?? {};
  const text = venueText.bind(null, language);
  const buttons = venueButtons(view);
  // One day from 09:00 to 18:00 becomes the translated day followed by "09:00–18:00", and further
  // days are joined with commas. Missing hours give undefined and an empty list gives an empty
  // string; Fact shows its fallback for both.
  const written = (hours: DayHours[] | null | undefined) =>
    hours?.map(({ day, opens, closes }) => `${t(`kelvo.map.day.${day}`)} ${opens}–${closes}`).join(', ');
  // Holds the revisions, the edits and the unresolved write, so the main action's intent changes
  // as soon as one of them does.
  const intent = [venue.revision, pickup?.current_revision, state.edits, state.toggles, state.unresolved];
  // The hours can be read by everyone who gets this section, but the inputs and the proposal
  // button need can_propose. The pending notice stands outside that condition, so it shows for a
  // submitted correction even without the right.
  return (
    <>
      <OrvaText style={businessStyles.status}>
        {operating_hours?.length ? t('kelvo.map.hours') : text('noHours')}
      </OrvaText>
      <Fact label={businessFormCopy(language, 'market')} value={venueName(venue, language)} fallback="—" />
      <Fact label={text('hours')} value={written(operating_hours)} fallback={text('unclear')} />
      <Fact label={text('handover')} value={written(fulfillment_hours)} fallback={text('noTime')} />
      {workspace.can_propose && (
        <>
          <CorrectionInput view={view} name="access_facts" placeholder={text('howToReach')} />
          <CorrectionInput view={view} name="pickup_instructions" placeholder={text('howToCollect')} />
          <Notice text={text('reviewed')} />
          <BusinessAdvanced>
            <PlaceCorrection {...view} />
          </BusinessAdvanced>
          <BusinessPrimaryAction heading={text('operations')} intent={JSON.stringify(intent)}>
            <Button {...buttons.propose} />
          </BusinessPrimaryAction>
        </>
      )}
      {state.submitted && <Notice text={t('kelvo.store.correctionPending')} />}
    </>
  );
}

function Payment(view: VenueView) {
  const { state, language, t } = view;
  const text = venueText.bind(null, language);
  // Built like the intent for a correction, but with the revision of the current capabilities.
  // Before a first declaration that revision is undefined, which JSON.stringify writes as null.
  const intent = [state.capabilities?.current?.current_revision, state.toggles, state.edits, state.unresolved];
  return (
    <>
      <Notice text={text('indicate')} />
      <CapabilityToggles {...view} />
      <View style={[businessStyles.card, styles.box]}>
        <SectionRow icon="shield-check" title={text('forReview')} subtitle={text('onlyConfirmed')} />
      </View>
      <BusinessAdvanced>
        <Notice text={t('kelvo.store.paymentReview')} />
        <DeclarationStatus {...view} />
      </BusinessAdvanced>
      <BusinessPrimaryAction heading={text('payment')} intent={JSON.stringify(intent)}>
        <Button {...venueButtons(view).declare} />
      </BusinessPrimaryAction>
    </>
  );
}

/** One section at a time. */
export function BusinessVenue(view: VenueView) {
  // Payment also waits for its capabilities, so until they arrive that section stays blank. The
  // discard button depends on unsaved changes and not on the section, so edits can still be
  // dropped after going back to the summary. With asBuyer set, a section other than the summary
  // would render nothing.
  const { section, asBuyer, capabilities } = view.state;
  return (
    <>
      {section === 'summary' && <Summary {...view} />}
      {!asBuyer && (
        <>
          {section === 'correction' && <Correction {...view} />}
          {section === 'payment' && capabilities && <Payment {...view} />}
          {isUnsaved(view.state) && <Button {...venueButtons(view).discard} />}
          <BusinessAdvanced>
            <EarlierCorrections {...view} />
          </BusinessAdvanced>
        </>
      )}
    </>
  );
}

/**
 * box follows businessStyles.card in the style array, so its vertical padding is the one that
 * counts.
 */
const styles = StyleSheet.create({ fact: { gap: 2, paddingVertical: 6 }, box: { paddingVertical: 4 } });
