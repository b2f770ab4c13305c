/*
 * Gathers what can be done with a saved offer: bind it to a place, check what it still needs,
 * preview it, change its status and take its main photo. OfferCard puts these parts in order. They
 * act through offerCommands, built from the page and the offer at render, while the places, the
 * history, the camera flag and the locks come from the shared state.
 */
import { CameraCapture } from '../../../ui_kit/camera/camera_capture';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { businessCopy } from '../../../ui_kit/copy/business_copy';
import { dotted } from '../../../ui_kit/format/dotted';
import { amount } from '../../../ui_kit/format/reads';
import { BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { displayName, type TradingPoint } from '../../business_records';
import { moderationOf, type SellerOffer } from '../offer_records';
import { offerCommands, offeredStatuses } from '../store/offer_commands';
import { awaitsPublication, isHeld, isWaiting, primaryIntent } from '../store/storefront_state';
import { sellerActionText, sellerEditorText, unplacedText } from '../storefront_copy';
import { BuyerPreview } from './buyer_preview';
import { OfferChecklist } from './offer_checklist';
import { useStorefront, useStorefrontState } from './storefront_context';

type Props = { offer: SellerOffer; onInitialPlace?: (point: TradingPoint) => void };

/**
 * Names the business look's text for each status, with UNPUBLISHED shown as a draft. The plain
 * look builds its key from the status itself, so PUBLISHED gives kelvo.store.action.PUBLISHED.
 */
const STATE_ACTIONS = { PUBLISHED: 'publish', PAUSED: 'pause', ARCHIVED: 'archive', UNPUBLISHED: 'draft' } as const;
/**
 * Under these moderation states the offer can be submitted again, though assisted pages do not get
 * that button.
 */
const RESTRICTED = ['UNDER_REVIEW', 'BLOCKED_BY_ADMIN', 'BLOCKED_BY_POLICY'];

function PlaceBinding({ offer, onInitialPlace }: Props) {
  const { page, language, t } = useStorefront();
  // Unset and empty differ: while the places are unset nothing is listed, but an empty list shows
  // the notice that there is no place.
  const places = useStorefrontState((state) => state.places);
  const held = useStorefrontState(isHeld);
  const commands = offerCommands(page, offer);
  return (
    <Card title={t('kelvo.unplaced.title')}>
      <Notice text={t('kelvo.unplaced.help')} />
      {!page.place.assisted && (
        <Button title={t('kelvo.unplaced.choosePlace')} secondary disabled={held} onPress={commands.places} />
      )}
      {places?.length === 0 && <Notice text={unplacedText(language, 'noPlace')} />}
      {places?.map((point) => (
        <Button
          key={point.id}
          title={dotted(t('kelvo.unplaced.bind'), displayName(point, language, t))}
          disabled={held}
          onPress={() => commands.bindPlace(point, onInitialPlace)}
        />
      ))}
    </Card>
  );
}

function History() {
  const { t } = useStorefront();
  // Each card formats the price with the currency saved in its own revision, so a later change of
  // currency does not relabel old prices. A revision may lack listing data; its name and
  // description are then undefined.
  return useStorefrontState((state) => state.history).map(({ revision, status, data }) => (
    <Card key={revision} title={t('kelvo.history')}>
      <Value title={t('kelvo.store.name')} value={data.listing?.title} userText />
      <Value title={t('kelvo.price')} value={amount(data.unit_price, data.currency_code)} />
      <Value title={t('kelvo.store.description')} value={data.listing?.description} userText />
      <Status value={status} t={t} />
    </Card>
  ));
}

function OfferActions({ offer }: Props) {
  const { page, hasBusinessLook, primaryActive, language, t } = useStorefront();
  // Only the PUBLISHED button can be the primary action, and only once this holds. In the business
  // look the editor's save button is gone by then, so the two do not compete.
  const isComplete = useStorefrontState(awaitsPublication);
  const intent = useStorefrontState(primaryIntent);
  const held = useStorefrontState(isHeld);
  // The history button is barred by isWaiting alone; the buttons that change or copy the offer are
  // barred by isHeld.
  const waiting = useStorefrontState(isWaiting);
  const { place } = page;
  const commands = offerCommands(page, offer);
  const moderation = moderationOf(offer);
  const text = (own: Parameters<typeof sellerActionText>[1], plain: string) =>
    hasBusinessLook ? sellerActionText(language, own) : t(`kelvo.store.${plain}`);
  // The business look leaves out the status the offer already has, and an ACTIVE moderation. A
  // DELETED offer keeps its status buttons, but disabled.
  return (
    <Card title={t('kelvo.offerForm')}>
      {offer.data.moderation && !(hasBusinessLook && moderation === 'ACTIVE') && <Status value={moderation} t={t} />}
      {offer.data.moderation && !hasBusinessLook && <Notice text={t('kelvo.store.moderationHelp')} />}
      {offeredStatuses(place)
        .filter((status) => !hasBusinessLook || status !== offer.status)
        .map((status) => (
          <BusinessPrimaryAction
            key={status}
            active={primaryActive && status === 'PUBLISHED' && isComplete}
            intent={intent}
          >
            <Button
              title={text(STATE_ACTIONS[status], `action.${status}`)}
              secondary={status !== 'PUBLISHED'}
              disabled={held || offer.status === 'DELETED'}
              onPress={() => commands.setStatus(status)}
            />
          </BusinessPrimaryAction>
        ))}
      <Button
        title={text('duplicate', 'duplicate')}
        secondary
        disabled={held || !place.canEditListing}
        onPress={commands.duplicate}
      />
      {!place.assisted && RESTRICTED.includes(moderation) && (
        <Button title={t('kelvo.store.resubmit')} secondary disabled={held} onPress={commands.resubmit} />
      )}
      <Button title={text('history', 'history')} secondary disabled={waiting} onPress={commands.history} />
      <History />
    </Card>
  );
}

function OfferCamera({ offer }: Props) {
  const { page, placeLabel, language, t } = useStorefront();
  // The open flag lives in the shared state, so cancelling has to clear it there.
  const visible = useStorefrontState((state) => state.cameraOpen);
  // The draft title comes first, saved or not, then the checklist's name, then the general word
  // for a product. With || an empty title falls through as well.
  const product = useStorefrontState((state) => state.draft.title) || offer.checklist?.name || t('kelvo.product');
  return (
    <CameraCapture
      visible={visible}
      purpose="SELLER_OFFER_PRIMARY"
      presentation={{ layout: 'business', title: sellerEditorText(language, 'photo'), product, lines: [placeLabel] }}
      t={t}
      onCancel={() => page.set({ cameraOpen: false })}
      onCapture={offerCommands(page, offer).sendPrimaryPhoto}
    />
  );
}

/** All that can be done with a saved offer. */
export function OfferCard({ offer, onInitialPlace }: Props) {
  const { page, hasBusinessLook, language, t } = useStorefront();
  // This is undefined while there is no preview, and the plain look then says that the offer is
  // not orderable.
  const isOrderable = useStorefrontState((state) => state.preview?.active_today);
  return (
    <>
      {!page.place.pointId && <PlaceBinding offer={offer} onInitialPlace={onInitialPlace} />}
      <OfferChecklist offer={offer} />
      <Card title={businessCopy(language, 'buyerPreview')}>
        {hasBusinessLook ? (
          <BuyerPreview offer={offer} />
        ) : (
          <Notice text={t(isOrderable ? 'kelvo.store.orderable' : 'kelvo.store.notOrderable')} />
        )}
      </Card>
      <OfferActions offer={offer} />
      <OfferCamera offer={offer} />
    </>
  );
}
