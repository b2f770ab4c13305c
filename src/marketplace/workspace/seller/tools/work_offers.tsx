import { BusinessPortionProducts } from '../../../business/portions/portion_products';
import { portionRecord, type SellerPortion } from '../../../business/portions/portion_records';
import type { WorkOffer } from '../../../collection/work_offers/work_offer';
import { WorkOfferCard } from '../../../collection/work_offers/work_offer_card';
import { WorkOfferInbox } from '../../../collection/work_offers/work_offer_inbox';
import { Notice } from '../../../ui_kit/controls/notice';
import { isHeld, useSeller, useSellerState } from '../seller_context';
import { readOf } from '../store/seller_state';

/** An offer's card, whose decision is the workspace's write. */
export function SellerWorkOffer({ offer, onDetails }: { offer: WorkOffer; onDetails?: () => void }) {
  const { workspace, t } = useSeller();
  const { api } = workspace.owner;
  const { actor, busy } = useSellerState((state) => ({
    actor: state.session.actor,
    busy: state.loading || state.writing || state.pending,
  }));
  return (
    <WorkOfferCard
      offer={offer}
      actor={actor}
      t={t}
      busy={busy}
      onVisibility={(stage) => api.offerVisibility('WORK', offer.id, offer.generation, stage)}
      onDecision={(decision, body) => workspace.run(() => api.workDecision(offer.id, decision, body))}
      onRefresh={workspace.refresh}
      onDetails={onDetails}
    />
  );
}

export function WorkOffers() {
  const { workspace, t } = useSeller();
  const { workOffers, businesses } = useSellerState(readOf);
  function details({ binding }: WorkOffer) {
    const business = businesses?.find(({ id }) => id === binding?.business_id);
    const portionID = binding?.portion_id ?? null;
    return business && (() => workspace.choose({ business, point: null, portionID, tab: 'portion' }));
  }
  return (
    <>
      <Notice text={t('kelvo.work.employeeSeparate')} />
      {workOffers?.map((offer) => (
        <SellerWorkOffer key={offer.id} offer={offer} onDetails={details(offer)} />
      ))}
      {workOffers?.length === 0 && <Notice text={t('kelvo.empty')} />}
    </>
  );
}

function OfferedProducts({ portion }: { portion: SellerPortion }) {
  const { language, t } = useSeller();
  return <BusinessPortionProducts portion={portion} language={language} t={t} />;
}

export function SellerOfferInbox() {
  const { workspace, language, t } = useSeller();
  const { session, country, disabled } = useSellerState((state) => ({
    session: state.session,
    country: state.newBusiness.country,
    disabled: isHeld(state) || state.stale,
  }));
  return (
    // biome-ignore lint/a11y/useValidAriaRole: it is the person's role in the marketplace.
    <WorkOfferInbox
      owner={workspace.owner}
      session={session}
      role="SELLER"
      scope={country}
      enabled={session.active}
      disabled={disabled}
      productsOf={(portion) => <OfferedProducts portion={portionRecord.parse(portion)} />}
      language={language}
      t={t}
      onChanged={workspace.refresh}
    />
  );
}
