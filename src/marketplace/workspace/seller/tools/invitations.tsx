import { type BusinessMembership, displayName, type GrantScope } from '../../../business/business_records';
import { venueName } from '../../../discovery/places/commerce_search';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { reason } from '../../../ui_kit/format/bindings';
import { businessDate } from '../../../ui_kit/format/business_dates';
import { referenceLabel } from '../../../ui_kit/format/labels';
import { codeText } from '../../../ui_kit/format/status_text';
import { useSeller, useSellerState } from '../seller_context';
import { readOf } from '../store/seller_state';
import type { SellerWorkspaceStore } from '../store/seller_store';

function Scope({ scope }: { scope: GrantScope }) {
  const { language, t } = useSeller();
  const text = (key: string) => t(`kelvo.staffScope.${key}`);
  const market = useSellerState(readOf).invitedMarkets?.find(({ id }) => id === scope.market_id);
  return (
    <>
      <Notice text={codeText(t, 'kelvo.staffScope.', scope.mode, 'kelvo.membership')} />
      <Value title={text('validFrom')} value={scope.valid_from && businessDate(scope.valid_from, language)} />
      <Value title={text('validUntil')} value={scope.valid_until && businessDate(scope.valid_until, language)} />
      <Value
        userText
        title={text('chooseMarket')}
        value={venueName(market, language) || (scope.market_id && referenceLabel(scope.market_id))}
      />
      <Value
        title={text('chooseFacilities')}
        value={scope.facility_ids?.map(referenceLabel).join(' · ') || text('allFacilities')}
      />
      {scope.actions.map((action) => (
        <Notice key={action} text={codeText(t, 'kelvo.staffScope.action.', action)} />
      ))}
    </>
  );
}

/** Who has no business yet came for this one. The read that follows the acceptance chooses it. */
function openJoined({ get, set }: SellerWorkspaceStore, { business_id, role, permissions }: BusinessMembership): void {
  const sells =
    role === 'OWNER' || !permissions.includes('fulfillment_manage') || permissions.includes('offers_manage');
  if (!get().business && business_id) set({ initialBusinessId: business_id, tab: sells ? 'seller' : 'portions' });
}

function Invitation({ membership }: { membership: BusinessMembership }) {
  const { workspace, language, t } = useSeller();
  const business = useSellerState(readOf).inviting?.find((one) => one.id === membership.business_id);
  const { id, status, grant_scope, permissions, current_revision } = membership;
  const accept = () => workspace.owner.api.acceptMembership(id, { reason, expected_revision: current_revision });
  return (
    <Card title={t('kelvo.membership')}>
      <Status value={status} t={t} />
      {business && <Value userText title={t('kelvo.staffScope.STAFF')} value={displayName(business, language, t)} />}
      <Notice text={t('kelvo.staffScope.help')} />
      {grant_scope && <Scope scope={grant_scope} />}
      {permissions.map((domain) => (
        <Notice key={domain} text={codeText(t, 'kelvo.business.permission.', domain)} />
      ))}
      <Button
        title={t('kelvo.acceptMembership')}
        onPress={() => workspace.run(accept, () => openJoined(workspace, membership))}
      />
    </Card>
  );
}

export function Invitations() {
  const invited = useSellerState((state) => readOf(state).memberships?.filter(({ status }) => status === 'INVITED'));
  return invited?.map((membership) => <Invitation key={membership.id} membership={membership} />);
}
