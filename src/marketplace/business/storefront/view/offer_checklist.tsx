/*
 * Shows what an offer still needs to be orderable today. The freshness rules of the offer's policy
 * decide which rows are considered, and the preview in the shared state says how each one stands.
 * The plain look lists each rule with its state, while the business look keeps to those that call
 * for action. Blockers, the arrival claim and the extra photos stand around these rows.
 */
import { Fragment } from 'react';
import { StyleSheet } from 'react-native';
import { getApiBaseUrl } from '../../../../core_api/core_client';
import { CorePicture } from '../../../../visual_kit/core_picture';
import { pickupFreshnessRecovery } from '../../../protocol/seller_pickup/pickup_freshness';
import { fill } from '../../../runtime/api/operation';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { discoveryText } from '../../../ui_kit/copy/discovery_text';
import { dotted } from '../../../ui_kit/format/dotted';
import { codeText, statusText } from '../../../ui_kit/format/status_text';
import { isListed, moderationOf, type SellerOffer } from '../offer_records';
import { offerCommands, openPhoto } from '../store/offer_commands';
import { isHeld } from '../store/storefront_state';
import { sellerActionText } from '../storefront_copy';
import { useStorefront, useStorefrontState } from './storefront_context';

/**
 * Dimensions without an entry get a general refresh title built from their name. PHOTO needs none,
 * as its button is titled for the camera.
 */
const CONFIRMATIONS: Record<string, Parameters<typeof sellerActionText>[1]> = {
  BATCH: 'confirmBatch',
  PRICE: 'confirmPrice',
  AVAILABILITY: 'confirmAvailability',
  EXPIRY_SAFETY: 'confirmExpiry',
};

function FreshnessRow({ offer, dimension }: { offer: SellerOffer; dimension: string }) {
  const { page, hasBusinessLook, language, t } = useStorefront();
  const held = useStorefrontState(isHeld);
  const known = useStorefrontState((state) => state.preview?.freshness[dimension]);
  const requirement = offer.current_policy?.freshness[dimension]?.requirement;
  const isRequired = requirement === 'REQUIRED';
  const isPhoto = dimension === 'PHOTO';
  // The business look keeps a row only if something must be confirmed: a required PRICE stays
  // while it is not CURRENT and goes once it is. The return has to follow the hooks above, which
  // must run in each render.
  if (hasBusinessLook && (isPhoto || !isRequired || known === 'CURRENT')) return null;

  const name = codeText(t, 'kelvo.dimension.', dimension, 'kelvo.details');
  const own = hasBusinessLook && CONFIRMATIONS[dimension];
  const confirmation = own ? sellerActionText(language, own) : dotted(t('kelvo.refresh'), name);
  // The preview's word comes first. Without it a rule marked NOT_REQUIRED says so itself, and the
  // rest, including a required one, read as UNKNOWN.
  const state = known ?? (requirement === 'NOT_REQUIRED' ? requirement : 'UNKNOWN');
  // A photo depends on canPhoto, while the other confirmations are barred on assisted pages.
  return (
    <>
      {!hasBusinessLook && <Value title={name} value={statusText(state, t)} />}
      {isRequired && (
        <Button
          title={isPhoto ? t('kelvo.camera') : confirmation}
          secondary
          disabled={held || (isPhoto ? !page.place.canPhoto : page.place.assisted)}
          onPress={() => (isPhoto ? openPhoto(page) : offerCommands(page, offer).confirm(dimension))}
        />
      )}
    </>
  );
}

function SupplementalPhotos({ offer }: { offer: SellerOffer }) {
  const { page, hasBusinessLook, language, t } = useStorefront();
  const held = useStorefrontState(isHeld);
  const commands = offerCommands(page, offer);
  const ids = offer.data.supplemental_photo_ids;
  // The limit must be above the present count: with a limit of 3 and 2 photos one more may be
  // added, with 3 none. A missing policy or limit counts as 0.
  const mayAdd = page.place.canPhoto && (offer.current_policy?.supplemental_photo_limit ?? 0) > ids.length;
  // Pictures are drawn only for a listed offer with ACTIVE moderation. Otherwise each photo still
  // has its number and its remove button.
  const isPublic = isListed(offer) && moderationOf(offer) === 'ACTIVE';
  const name = t('kelvo.store.additionalPhoto');
  // The numbers come from the position and shift after a removal, so the command gets the id: once
  // photo 1 is gone, the old 2 is labelled 1.
  return (
    <>
      {(mayAdd || !hasBusinessLook) && (
        <Button
          title={hasBusinessLook ? sellerActionText(language, 'extraPhoto') : t('kelvo.store.addSupplemental')}
          secondary
          disabled={held || !mayAdd}
          onPress={commands.supplemental}
        />
      )}
      {ids.map((id, at) => (
        <Fragment key={id}>
          <Value title={name} value={at + 1} />
          {isPublic && (
            <CorePicture
              withBearer
              uri={getApiBaseUrl() + fill('/kelvo/offers/{offer}/supplemental-photos/{photo}', [offer.id, id])}
              accessibilityLabel={`${name} ${at + 1}`}
              resizeMode="contain"
              style={styles.photo}
            />
          )}
          <Button
            title={`${t('kelvo.store.removePhoto')} ${at + 1}`}
            secondary
            disabled={held || !page.place.canEditListing}
            onPress={() => commands.removePhoto(id)}
          />
        </Fragment>
      ))}
    </>
  );
}

export function OfferChecklist({ offer }: { offer: SellerOffer }) {
  const { page, hasBusinessLook, language, t } = useStorefront();
  const preview = useStorefrontState((state) => state.preview);
  const held = useStorefrontState(isHeld);
  // Without a policy there are no rules, and so no rows, no claim button and no blocker held back.
  const rules = offer.current_policy?.freshness ?? {};
  /** Each has a button here that says what to do, the photo in the form above. */
  const isExplained = (code: string) =>
    hasBusinessLook &&
    Object.entries(rules).some(
      ([dimension, rule]) => rule.requirement === 'REQUIRED' && code === `FRESHNESS_${dimension}_STALE`,
    );
  const renewal = hasBusinessLook ? pickupFreshnessRecovery(language, preview?.blockers) : null;
  // In the business look a required BATCH holds back the blocker FRESHNESS_BATCH_STALE, while a
  // code that matches no required rule is still listed. The claim button needs a required BATCH
  // and a page that is not assisted, and stays disabled until the offer has a batch reference and
  // its photo is CURRENT.
  return (
    <Card title={t('kelvo.store.today')}>
      {!hasBusinessLook && <Notice text={t('kelvo.store.freshnessHelp')} />}
      {renewal && <Notice text={renewal.help} />}
      <Blockers values={preview?.blockers.filter((code) => !isExplained(code))} t={t} />
      {Object.keys(rules).map((dimension) => (
        <FreshnessRow key={dimension} offer={offer} dimension={dimension} />
      ))}
      {rules.BATCH?.requirement === 'REQUIRED' && !page.place.assisted && (
        <Button
          title={discoveryText(language, 'claim')}
          secondary
          disabled={held || !offer.data.batch_reference || preview?.freshness.PHOTO !== 'CURRENT'}
          onPress={offerCommands(page, offer).confirmArrival}
        />
      )}
      {!hasBusinessLook && (
        <>
          <Status value={preview?.active_today ? 'ACTIVE_TODAY' : 'NOT_ORDERABLE'} t={t} />
          <Notice text={t('kelvo.store.supplementalHelp')} />
        </>
      )}
      <SupplementalPhotos offer={offer} />
    </Card>
  );
}

const styles = StyleSheet.create({ photo: { width: '100%', height: 140 } });
