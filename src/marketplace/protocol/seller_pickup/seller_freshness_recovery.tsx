import type { AppLanguage } from '../../../localisation/languages';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import {
  currentSellerFreshness,
  type PortionProjection,
  pickupFreshnessRecovery,
  type SellerPortionScope,
} from './pickup_freshness';

type Props = {
  owner: SellerPortionScope;
  projection: PortionProjection | null | undefined;
  language: AppLanguage;
  onRefresh(): unknown;
};

/** Says which facts of ready goods have to be renewed. Its button only reads. */
export function SellerFreshnessRecovery({ owner, projection, language, onRefresh }: Props) {
  const recovery = pickupFreshnessRecovery(language, currentSellerFreshness(owner, projection));
  if (!recovery) return null;
  // Another view gets another button, so a press that began on the old one ends with it.
  const identity = JSON.stringify([owner.actor, owner.generation, owner.business, owner.portion, owner.view]);
  return (
    <Card key={identity} title={recovery.title}>
      <Notice text={recovery.help} />
      <Notice text={recovery.note} />
      <Button
        secondary
        literal
        title={recovery.action}
        disabled={owner.busy || owner.pending}
        onPress={() => onRefresh()}
      />
    </Card>
  );
}
