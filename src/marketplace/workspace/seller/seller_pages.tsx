/*
 * Maps each seller tab to the page it opens and decides whether the person may see it.
 * `SellerPage` reads the state, looks up the entry in `PAGES`, tests its gate and hands the page a
 * common set of inputs. Pages drawn by `ofPoint` also need a chosen point, those drawn by
 * `ofBusiness` only a business. A key built from the business, the person and the session makes
 * React mount the page afresh when one of them changes, so no local state passes from one to
 * another.
 */
import { Fragment, type ReactNode } from 'react';
import { MarketLocationWorkspace } from '../../business/location/market_location_workspace';
import { PartnerOnboarding } from '../../business/partner/partner_onboarding';
import { MarketPlaceWorkspace } from '../../business/places/market_place_workspace';
import { PointContactOnboarding } from '../../business/point_contact/point_contact_onboarding';
import { ProfileDrafts } from '../../business/profile_drafts/profile_drafts';
import type { BusinessPageProps, PointPageProps } from '../../business/seller_page';
import { SellerPreferredZemra } from '../../business/shoppers/seller_preferred_zemra';
import { StaffWorkspace } from '../../business/staff/staff_workspace';
import { SellerStorefront } from '../../business/storefront/seller_storefront';
import { UnplacedOffers } from '../../business/storefront/unplaced_offers';
import { SellerVenueWorkspace } from '../../business/venue/seller_venue_workspace';
import type { VenueProps } from '../../business/venue/venue_parts';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { BusinessDetails } from '../../ui_kit/looks/business/business_groups';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import { PortionList } from './portion/portion_list';
import { PortionPage } from './portion/portion_page';
import { isHeld, useSeller, useSellerState } from './seller_context';
import { helperGrant, type SellerGates } from './store/seller_access';
import { gatesOf, pageIdentity, projectionOf, type SellerTab, standingOf } from './store/seller_state';
import type { SellerWorkspaceStore } from './store/seller_store';

type Host = Pick<VenueProps, 'MapComponent'> & { workspace: SellerWorkspaceStore; gates: SellerGates; tab: SellerTab };

type Page = {
  /**
   * A page without a gate, as `myVenue`, opens for whoever has a business and an actor.
   */
  gate?: keyof SellerGates;
  /** A change of the helper's grant starts the page afresh. */
  followsGrant?: true;
  ofBusiness?: (page: BusinessPageProps, host: Host) => ReactNode;
  ofPoint?: (page: PointPageProps, host: Host) => ReactNode;
};

/**
 * Both storefront tabs share this one object. `SellerPage` compares with it by reference, so a
 * copy for one tab would lose the wait for a point.
 */
const STOREFRONT: Page = {
  gate: 'offers',
  followsGrant: true,
  // The page identity is read from the store when the title is reported, not when the page is
  // drawn, so the key is stored with the page that is open at that moment.
  ofPoint: (page, { workspace, tab }) => (
    <SellerStorefront
      {...page}
      initialCreate={tab === 'offerForm'}
      onPresentationTitle={(key) => workspace.set({ storefront: { identity: pageIdentity(workspace.get()), key } })}
    />
  ),
};

const PAGES: Record<SellerTab, Page | null> = {
  // The workspace draws these two: they need no business.
  businessForm: null,
  workOffers: null,
  seller: STOREFRONT,
  offerForm: STOREFRONT,
  portions: { gate: 'orders', ofBusiness: () => <PortionList /> },
  portion: { gate: 'orders', ofBusiness: () => <PortionPage /> },
  unplacedOffers: {
    gate: 'offers',
    followsGrant: true,
    ofBusiness: (page, { workspace }) => (
      <UnplacedOffers {...page} onInitialPlace={(point) => workspace.choose({ point, tab: 'seller' })} />
    ),
  },
  staff: {
    gate: 'members',
    // `refresh` is handed over as a bare function here and below, so it has to work without its
    // store as receiver.
    ofBusiness: (page, { workspace }) => <StaffWorkspace {...page} onUnsettled={workspace.refresh} />,
  },
  preferredZemra: {
    gate: 'fulfillment',
    followsGrant: true,
    ofPoint: (page) => <SellerPreferredZemra {...page} />,
  },
  marketPlace: {
    gate: 'placeRequests',
    followsGrant: true,
    ofBusiness: (page, { workspace }) => <MarketPlaceWorkspace {...page} onAccepted={workspace.refresh} />,
  },
  profileDrafts: {
    gate: 'profileDrafts',
    followsGrant: true,
    ofBusiness: (page, { workspace }) => <ProfileDrafts {...page} onApplied={workspace.refresh} />,
  },
  marketLocation: {
    gate: 'business',
    ofPoint: (page) => <MarketLocationWorkspace {...page} />,
  },
  myVenue: {
    ofPoint: (page, { gates, MapComponent }) => (
      <SellerVenueWorkspace {...page} canPayments={gates.payments} MapComponent={MapComponent} />
    ),
  },
  partnerOnboarding: {
    gate: 'business',
    ofPoint: (page, { workspace }) => (
      <>
        <BusinessAdvanced>
          <BusinessDetails title={page.t('kelvo.partner.contactPhone')} identity={page.point.id}>
            <PointContactOnboarding {...page} watchProtocol={workspace.owner.watchProtocol} />
          </BusinessDetails>
        </BusinessAdvanced>
        <PartnerOnboarding {...page} />
      </>
    ),
  },
};

/** An employee sees only a part of the business. */
function NotOpen({ gates, tab }: Pick<Host, 'gates' | 'tab'>) {
  // The way to the orders is offered only to those who may read them, and not on the orders tab
  // itself, where it would lead back to the same page.
  const { workspace, language, t } = useSeller();
  const disabled = useSellerState(isHeld);
  return (
    <Card>
      <Notice text={recoveryMessage('privacy', language)} />
      {gates.orders && tab !== 'portions' && (
        <Button title={t('ops.orders')} disabled={disabled} onPress={() => workspace.sellerTab('portions')} />
      )}
    </Card>
  );
}

/** The page that the tab opens, where the person may see it. */
export function SellerPage({ MapComponent }: Pick<Host, 'MapComponent'>) {
  const { workspace, language, t } = useSeller();
  const gates = useSellerState(gatesOf);
  // What is not named here, the generation, `enabled` and `refreshVersion`, gathers in `session`
  // and goes on to the page. The version is 0 while there is no projection.
  const { tab, business, point, actor, grant, knowsAccess, ...session } = useSellerState((state) => ({
    tab: state.tab,
    business: state.business,
    point: state.point,
    actor: state.session.actor,
    grant: helperGrant(standingOf(state)),
    knowsAccess: state.memberships !== null,
    generation: state.session.generation,
    enabled: state.session.active,
    refreshVersion: projectionOf(state)?.readEpoch ?? 0,
  }));
  const page = PAGES[tab];
  if (!page || !business || !actor) return null;
  if (page.gate && !gates[page.gate]) {
    // Without a point, a membership bound to one point fails the `offers` gate, though `listings`
    // may hold since it tests no point. Such a person has only to choose a point, so no refusal is
    // shown.
    const waitsForPoint = page === STOREFRONT && !point && gates.listings;
    // While the memberships are still null nothing is drawn, since a refusal could prove wrong
    // once they arrive.
    return knowsAccess && !waitsForPoint && <NotOpen gates={gates} tab={tab} />;
  }

  const { owner, registerLeaveGuard, registerEditor } = workspace;
  const grantScope = grant?.grant_scope ?? null;
  const inputs = {
    ...session,
    api: owner.api,
    business,
    actor,
    t,
    language,
    grantScope,
    registerLeaveGuard,
    registerEditor,
  };
  const host = { workspace, gates, tab, MapComponent };
  // Entries that do not matter to a page become null in the JSON: a staff page gives something
  // like ["b1","u1",3,null,null]. Choosing another point therefore leaves a business page mounted,
  // while a point page starts anew. The grant's revision counts only for pages with
  // `followsGrant`.
  const identity = [
    business.id,
    actor,
    session.generation,
    page.ofPoint && point?.id,
    page.followsGrant && grant?.current_revision,
  ];
  // A point page without a chosen point passes its gate perhaps, but draws nothing.
  return (
    <Fragment key={JSON.stringify(identity)}>
      {page.ofBusiness?.(inputs, host)}
      {point && page.ofPoint?.({ ...inputs, point }, host)}
    </Fragment>
  );
}
