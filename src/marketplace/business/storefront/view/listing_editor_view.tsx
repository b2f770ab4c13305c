/*
 * Lays out the form for one listing in two looks. ListingEditor decides between choosing a product
 * and filling in fields, and gives the fields to BusinessFields or PlainFields, which share
 * useListingHead and the same SaveButton. No listing data is passed down as props: the parts read
 * the shared draft and policy through the storefront context, and the buttons act through save,
 * discard and closeEditor.
 */
import { View } from 'react-native';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { FieldsLocked } from '../../../ui_kit/controls/fields_locked';
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import { shoppingUnit } from '../../../ui_kit/format/amounts';
import { dotted } from '../../../ui_kit/format/dotted';
import { statusText } from '../../../ui_kit/format/status_text';
import { businessStyles } from '../../../ui_kit/looks/business/business_styles';
import { BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { BusinessForm } from '../../../ui_kit/looks/business_page/business_form';
import { productName } from '../offer_records';
import { closeEditor, discard, save } from '../store/listing_editor';
import {
  awaitsPublication,
  isDisabled,
  isWaiting,
  knowsWhatIsListed,
  listingPolicy,
  primaryIntent,
} from '../store/storefront_state';
import { sellerEditorText } from '../storefront_copy';
import { AttributeCards, DescribingFields, DraftField, PhotoTile, SaleFields, StockConfidence } from './listing_fields';
import { CatalogueSection, ProductChooser } from './product_choice';
import { useStorefront, useStorefrontState } from './storefront_context';

function SaveButton() {
  const { page, hasBusinessLook, primaryActive, language, t } = useStorefront();
  const intent = useStorefrontState(primaryIntent);
  // The shared state must be enabled and know what is listed; the right to edit listings at this
  // place is checked on the button itself.
  const maySave = useStorefrontState((state) => !isDisabled(state) && knowsWhatIsListed(state));
  const isDone = useStorefrontState(awaitsPublication);
  // Once awaitsPublication holds, the business look gives way to the publish button of the offer
  // card, which takes its intent from the same primaryIntent selector. The plain look keeps the
  // save button.
  if (isDone && hasBusinessLook) return null;
  return (
    <BusinessPrimaryAction active={primaryActive} title={sellerEditorText(language, 'save')} intent={intent}>
      <Button
        title={t('kelvo.saveOffer')}
        disabled={!maySave || !page.place.canEditListing}
        onPress={() => save(page)}
      />
    </BusinessPrimaryAction>
  );
}

function useListingHead() {
  const { language } = useStorefront();
  // An empty title falls back too, so clearing it shows the policy's product name again. A listing
  // not saved yet has no offer and reads as UNPUBLISHED.
  return useStorefrontState((state) => ({
    name: state.draft.title || productName(listingPolicy(state), language),
    unit: shoppingUnit(listingPolicy(state)?.unit, language),
    currency: state.draft.currency_code,
    status: state.offer?.status ?? 'UNPUBLISHED',
  }));
}

function BusinessFields() {
  const { t } = useStorefront();
  const { name, unit, status } = useListingHead();
  return (
    <>
      <View>
        <OrvaText role="heading" style={[businessStyles.heading, { marginBottom: 0 }]}>
          {name || t('kelvo.product')}
        </OrvaText>
        <OrvaText style={businessStyles.label}>{dotted(unit, statusText(status, t))}</OrvaText>
      </View>
      <DraftField name="title" title={t('kelvo.store.name')} />
      <SaleFields />
      <PhotoTile />
      <SaveButton />
      <DescribingFields />
      <AttributeCards />
    </>
  );
}

/**
 * Unit and currency have rows of their own here, while the business look puts the unit beside the
 * status and the currency into the price label. BusinessFields has no stock confidence buttons.
 */
function PlainFields() {
  const { t } = useStorefront();
  const { name, unit, currency } = useListingHead();
  return (
    <>
      <Value title={t('kelvo.product')} value={name} userText />
      <SaleFields />
      <SaveButton />
      <Notice text={t('kelvo.store.contentHelp')} />
      <Value title={t('kelvo.unit')} value={unit} />
      <Value title={t('kelvo.currency')} value={currency} />
      <DraftField name="title" title={t('kelvo.store.name')} />
      <DescribingFields />
      <StockConfidence />
      <AttributeCards />
    </>
  );
}

export function ListingEditor() {
  const { page, hasBusinessLook, t } = useStorefront();
  // In the business look without an offer, choosing shows the chooser alone; not choosing shows
  // the catalogue, plus the fields once a policy is known. With an offer both product parts are
  // gone. The plain look shows its fields even without a policy.
  const { offer, choosing, hasPolicy, dirty, waiting, disabled } = useStorefrontState((state) => ({
    offer: state.offer,
    choosing: hasBusinessLook && state.choosing && !state.offer,
    hasPolicy: listingPolicy(state) !== null,
    dirty: state.dirty,
    waiting: isWaiting(state),
    disabled: isDisabled(state),
  }));
  // Going back is barred while the draft is dirty, so edits must be saved or discarded first.
  // Discard stands outside the lock and checks waiting alone.
  return (
    <BusinessForm title={t('kelvo.offerForm')}>
      <Blockers values={offer?.policy_blockers} t={t} />
      <FieldsLocked value={disabled}>
        {choosing ? <ProductChooser /> : !offer && <CatalogueSection />}
        {hasBusinessLook ? hasPolicy && !choosing && <BusinessFields /> : <PlainFields />}
      </FieldsLocked>
      <Button title={t('kelvo.store.discard')} secondary disabled={waiting} onPress={() => discard(page)} />
      <Button
        title={t('kelvo.store.backListings')}
        secondary
        disabled={waiting || dirty}
        onPress={() => closeEditor(page)}
      />
    </BusinessForm>
  );
}
