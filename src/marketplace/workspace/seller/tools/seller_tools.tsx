import { displayName } from '../../../business/business_records';
import { sellerPreferenceCopy } from '../../../business/shoppers/seller_preference_copy';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { BusinessChoices, BusinessDetails, BusinessMenu } from '../../../ui_kit/looks/business/business_groups';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { Folded } from '../../../ui_kit/looks/folded';
import { useSeller, useSellerState } from '../seller_context';
import { gatesOf, openEditor, readOf, type SellerState, type SellerTab, showsProducts } from '../store/seller_state';

const identityOf = ({ session, business }: SellerState) =>
  JSON.stringify([session.actor, session.generation, business?.id]);

function ToolsMenu() {
  const { workspace, language, t } = useSeller();
  const gates = useSellerState(gatesOf);
  const identity = useSellerState(identityOf);
  const hasPoint = useSellerState((state) => state.point !== null);
  const tools: [SellerTab, title: string, shown: boolean][] = [
    ['businessForm', t('kelvo.businessSetup'), true],
    ['workOffers', t('kelvo.work.inbox'), true],
    ['staff', t('kelvo.business.staff'), gates.members],
    ['marketPlace', t('kelvo.place.title'), gates.placeRequests],
    ['profileDrafts', t('kelvo.profile.title'), gates.profileDrafts],
    ['unplacedOffers', t('kelvo.unplaced.title'), gates.offers],
    ['preferredZemra', sellerPreferenceCopy(language, 'title'), hasPoint && gates.fulfillment],
    ['marketLocation', t('kelvo.location.title'), hasPoint && gates.business],
    ['partnerOnboarding', t('kelvo.partner.title'), hasPoint && gates.business],
  ];
  return (
    <BusinessChoices title={t('ops.tools')} summary={t('ops.tools')} identity={identity}>
      {tools.map(
        ([tab, title, shown]) =>
          shown && <Button key={tab} secondary title={title} onPress={() => workspace.sellerTab(tab)} />,
      )}
    </BusinessChoices>
  );
}

function BusinessAndPoint() {
  const { workspace, language, t } = useSeller();
  const identity = useSellerState(identityOf);
  const { businesses, points = [] } = useSellerState(readOf);
  const { business, point, isFirstTab, person } = useSellerState(({ business, point, tab, session }) => ({
    business,
    point,
    isFirstTab: tab === 'seller',
    person: JSON.stringify([session.actor, session.generation]),
  }));
  const choices = <Record extends { id: string }>(
    all: Record[],
    chosen: Record | null,
    choose: (one: Record) => unknown,
  ) =>
    all.map((one) => (
      <Button
        key={one.id}
        userText
        title={displayName(one, language, t)}
        checked={one.id === chosen?.id}
        onPress={() => choose(one)}
      />
    ));
  return (
    <BusinessDetails
      title={t('kelvo.businessContext')}
      summary={point?.label || business?.name}
      identity={identity}
      defaultExpanded={isFirstTab && !point}
    >
      <Card>
        <BusinessChoices title={t('kelvo.businessName')} identity={person}>
          {choices(businesses ?? [], business, workspace.chooseBusiness)}
        </BusinessChoices>
        {businesses?.length === 0 && <Notice text={t('kelvo.sellerScopeRequired')} />}
        {business && isFirstTab && <Status value={business.verification_status} t={t} />}
        {business && (
          <BusinessChoices title={t('kelvo.point')} identity={identity}>
            {choices(points, point, workspace.choosePoint)}
          </BusinessChoices>
        )}
      </Card>
    </BusinessDetails>
  );
}

function Menu() {
  const { workspace, t } = useSeller();
  const { offers, listings, orders } = useSellerState(gatesOf);
  const { hasPoint, offersCreation } = useSellerState((state) => ({
    hasPoint: state.point !== null,
    offersCreation: !(workspace.hasBusinessLook && showsProducts(state)),
  }));
  const opens = (tab: SellerTab) => () => workspace.sellerTab(tab);
  return (
    <BusinessMenu>
      {listings && <Button secondary title={t('kelvo.offers')} onPress={opens('seller')} />}
      {orders && <Button secondary title={t('kelvo.incomingOrders')} onPress={opens('portions')} />}
      {offersCreation && listings && (
        <Button title={t('kelvo.newOffer')} disabled={!hasPoint || !offers} onPress={opens('offerForm')} />
      )}
      <Button secondary title={t('kelvo.store.myVenue')} disabled={!hasPoint} onPress={opens('myVenue')} />
    </BusinessMenu>
  );
}

export function SellerTools() {
  const { workspace } = useSeller();
  const hasBusiness = useSellerState((state) => state.business !== null);
  const isEditing = useSellerState((state) => workspace.hasBusinessLook && openEditor(state) !== null);
  return (
    <Folded open={!isEditing}>
      <BusinessAdvanced>
        <ToolsMenu />
        <BusinessAndPoint />
        {hasBusiness && <Menu />}
      </BusinessAdvanced>
    </Folded>
  );
}
