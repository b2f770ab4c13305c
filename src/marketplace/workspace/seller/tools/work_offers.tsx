import type { Business } from '../../../business/business_records';
import { BusinessPortionProducts } from '../../../business/portions/portion_products';
import { portionRecord, type SellerPortion } from '../../../business/portions/portion_records';
import type { WorkOffer } from '../../../collection/work_offers/work_offer';
import { WorkOfferCard } from '../../../collection/work_offers/work_offer_card';
import { WorkOfferInbox } from '../../../collection/work_offers/work_offer_inbox';
import { Notice } from '../../../ui_kit/controls/notice';
import { isHeld, useSeller, useSellerState } from '../seller_context';
import { openEditor, readOf, type SellerTab } from '../store/seller_state';
import type { SellerWorkspaceStore } from '../store/seller_store';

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

/** Opens the offer's order, if it is of one of these businesses. */
function orderOf({ choose, get }: SellerWorkspaceStore, businesses: Business[] | undefined, { binding }: WorkOffer) {
  const business = businesses?.find(({ id }) => id === binding?.business_id);
  const portionID = binding?.portion_id ?? null;
  return (
    business &&
    (() => choose({ business, portionID, tab: 'portion', ...(business.id !== get().business?.id && { point: null }) }))
  );
}

const LISTS: readonly SellerTab[] = ['seller', 'portions', 'workOffers'];

/** The accepted work begins on the order's page. Whoever is in the middle of something else finds it in the orders. */
function beginAccepted(workspace: SellerWorkspaceStore, offer: WorkOffer): void {
  const state = workspace.get();
  if (LISTS.includes(state.tab) && !openEditor(state)) orderOf(workspace, readOf(state).businesses, offer)?.();
}

export function WorkOffers() {
  const { workspace, t } = useSeller();
  const { workOffers, businesses } = useSellerState(readOf);
  return (
    <>
      <Notice text={t('kelvo.work.employeeSeparate')} />
      {workOffers?.map((offer) => (
        <SellerWorkOffer key={offer.id} offer={offer} onDetails={orderOf(workspace, businesses, offer)} />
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
      onAccepted={(offer) => beginAccepted(workspace, offer)}
      onChanged={workspace.refresh}
    />
  );
}
