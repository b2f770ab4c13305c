/*
 * Draws the part of a seller's portion page that tells who does the work: an owner's button to
 * offer declined or expired work again, the work offers, the people on the order and the choice of
 * an employee. Everything is read from the seller store through `useSellerState`, while changes go
 * through the flows `offerAgain` and `offerToEmployee`, which get the workspace and the portion.
 * `PortionWork` sets the order: what may need an answer now stands in the open, the rest inside
 * `BusinessAdvanced`. The offer parts, apart from the renewed one, depend on `venue_group_id`.
 */
import { isInPreparation, type SellerPortion } from '../../../business/portions/portion_records';
import { StaffAssignmentChooser } from '../../../business/staff/staff_assignment_chooser';
import { orderPeopleText } from '../../../collection/people/order_people_text';
import { OrderPeopleWorkspace } from '../../../collection/people/order_people_workspace';
import { Button } from '../../../ui_kit/controls/button';
import { DetailDisclosure } from '../../../ui_kit/controls/detail_disclosure';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { useSeller, useSellerState } from '../seller_context';
import { readOf } from '../store/seller_state';
import { SellerWorkOffer } from '../tools/work_offers';
import { usePanelInputs } from './panel_inputs';
import { offerAgain, offerToEmployee } from './portion_flows';
import { isBusy, isUnsettled } from './portion_state';

type Props = { portion: SellerPortion };

/**
 * With no business chosen the left side is undefined, which strictly differs from a null actor, so
 * nobody counts as an owner by mere absence.
 */
const useIsOwner = () => useSellerState(({ business, session }) => business?.owner_user_id === session.actor);

function OfferAgain({ portion }: Props) {
  const { workspace, t } = useSeller();
  const isOwner = useIsOwner();
  const disabled = useSellerState((state) => isBusy(state) || state.pending);
  // A portion without a work offer gives an empty state, which is not in the list below, so
  // nothing is drawn. An employee who is not the owner still sees the status, without the button.
  const state = portion.work_offer?.state ?? '';
  if (!['DECLINED', 'EXPIRED'].includes(state)) return null;
  return (
    <>
      <Status value={state} t={t} />
      {isOwner && (
        <BusinessPrimaryAction>
          <Button
            title={t('kelvo.work.reofferBusiness')}
            disabled={disabled}
            onPress={() => offerAgain(workspace, portion)}
          />
        </BusinessPrimaryAction>
      )}
    </>
  );
}

function People({ portion }: Props) {
  const panel = usePanelInputs();
  // The two values act differently below: a refusal of these three kinds turns the whole panel
  // off, while stale data stops only its reading.
  const { isRefused, stale } = useSellerState(({ recovery, stale }) => ({
    isRefused: ['auth', 'privacy', 'revision'].includes(recovery?.kind ?? ''),
    stale,
  }));
  // The identity ties the disclosure to one actor, session generation, order and revision: when
  // the revision goes from 3 to 4, the string differs.
  return (
    <DetailDisclosure
      title={orderPeopleText(panel.language, 'title')}
      identity={JSON.stringify([panel.actor, panel.generation, portion.order_id, portion.current_revision])}
      keepMounted={false}
    >
      <OrderPeopleWorkspace
        {...panel}
        order={portion.order_id}
        enabled={!isRefused}
        readAllowed={panel.enabled && !stale}
      />
    </DetailDisclosure>
  );
}

/** Those that wait for an answer, or the others. */
function WorkOffers({ portion, waiting }: Props & { waiting: boolean }) {
  // Comparing the test with `waiting` lets one filter serve both lists: with `waiting` false an
  // ACCEPTED offer gives false === false and stays, while an OFFERED one drops out. Offers of an
  // earlier generation are left out of both. Until the offers are read, the result is undefined
  // and nothing is drawn.
  return useSellerState(readOf)
    .workOffers?.filter(
      ({ binding, is_current_generation, state }) =>
        binding?.portion_id === portion.id && is_current_generation && (state === 'OFFERED') === waiting,
    )
    .map((offer) => <SellerWorkOffer key={offer.id} offer={offer} />);
}

function Offers({ portion }: Props) {
  const { workspace, t } = useSeller();
  const isOwner = useIsOwner();
  const { businessName, active, disabled } = useSellerState((state) => ({
    businessName: state.business?.name,
    active: state.session.active,
    disabled: isUnsettled(state),
  }));
  const { work_offer, merchant_staff_offer } = portion;
  // A DECLINED staff offer, or none, leaves the portion free for another employee; an open or
  // accepted one closes the chooser.
  const isWithEmployee = ['OFFERED', 'ACCEPTED'].includes(merchant_staff_offer?.state ?? '');
  return (
    <>
      <WorkOffers portion={portion} waiting={false} />
      {work_offer && (
        <>
          <Value userText title={t('kelvo.work.business')} value={businessName} />
          <Status value={work_offer.state} t={t} />
        </>
      )}
      {merchant_staff_offer && <Status value={merchant_staff_offer.state} t={t} />}
      <StaffAssignmentChooser
        api={workspace.owner.api}
        business={portion.business_id}
        point={portion.trading_point_id}
        t={t}
        disabled={disabled}
        enabled={active && isOwner && isInPreparation(portion) && !isWithEmployee}
        onSelect={(membership) => offerToEmployee(workspace, portion, membership)}
      />
      <Notice text={t('kelvo.work.employeeSeparate')} />
    </>
  );
}

/** Who works on the order, and who is asked to. */
export function PortionWork({ portion }: Props) {
  // The two `WorkOffers` calls, here and in `Offers`, take opposite values of `waiting`, so an
  // offer stands in just one of the places.
  return (
    <>
      <OfferAgain portion={portion} />
      {portion.venue_group_id ? <WorkOffers portion={portion} waiting /> : null}
      <BusinessAdvanced>
        <People portion={portion} />
        {portion.venue_group_id ? <Offers portion={portion} /> : null}
      </BusinessAdvanced>
    </>
  );
}
