import type { BusinessMembership, GrantScope } from '../../../business/business_records';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { reason } from '../../../ui_kit/format/bindings';
import { useSeller, useSellerState } from '../seller_context';
import { readOf } from '../store/seller_state';

function Scope({ scope, t }: { scope: GrantScope; t: Translate }) {
  const text = (key: string) => t(`kelvo.staffScope.${key}`);
  return (
    <>
      <Notice text={text(scope.mode)} />
      <Value date title={text('validFrom')} value={scope.valid_from} />
      <Value date title={text('validUntil')} value={scope.valid_until} />
      <Value title={text('chooseMarket')} value={scope.market_id} />
      <Value title={text('chooseFacilities')} value={scope.facility_ids?.join(' · ') || text('allFacilities')} />
      {scope.actions.map((action) => (
        <Notice key={action} text={text(`action.${action}`)} />
      ))}
    </>
  );
}

function Invitation({ membership }: { membership: BusinessMembership }) {
  const { workspace, t } = useSeller();
  const { id, status, business_id, grant_scope, permissions, current_revision } = membership;
  const accept = () => workspace.owner.api.acceptMembership(id, { reason, expected_revision: current_revision });
  return (
    <Card title={t('kelvo.membership')}>
      <Status value={status} t={t} />
      <Value title={t('kelvo.staffScope.STAFF')} value={business_id} />
      <Notice text={t('kelvo.staffScope.help')} />
      {grant_scope && <Scope scope={grant_scope} t={t} />}
      {permissions.map((domain) => (
        <Notice key={domain} text={t(`kelvo.business.permission.${domain}`)} />
      ))}
      <Button title={t('kelvo.acceptMembership')} onPress={() => workspace.run(accept)} />
    </Card>
  );
}

export function Invitations() {
  const invited = useSellerState((state) => readOf(state).memberships?.filter(({ status }) => status === 'INVITED'));
  return invited?.map((membership) => <Invitation key={membership.id} membership={membership} />);
}
