/*
 * Draws the seller's portions from whatever the seller store has read so far. With the business
 * look the whole list goes to one queue component, otherwise each portion gets its own card.
 * Either way a press ends in `openPortion` with that portion's id, so the list keeps no state of
 * its own.
 */
import { BusinessPortionQueue } from '../../../business/portions/portion_queue';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { useSeller, useSellerState } from '../seller_context';
import { readOf } from '../store/seller_state';
import { openPortion } from './portion_flows';
import { isBusy } from './portion_state';

export function PortionList() {
  const { workspace, language, t } = useSeller();
  const { portions, points } = useSellerState(readOf);
  const disabled = useSellerState((state) => isBusy(state) || !state.session.active);
  // Gives undefined both while the points are unread and when no point has this id.
  const pointLabel = (pointId: unknown) => points?.find(({ id }) => id === pointId)?.label;
  if (workspace.hasBusinessLook) {
    return (
      <BusinessPortionQueue
        items={portions ?? []}
        known={portions !== undefined}
        language={language}
        t={t}
        disabled={disabled}
        pointLabel={pointLabel}
        onOpen={(id) => openPortion(workspace, id)}
        onRefresh={workspace.refresh}
      />
    );
  }
  // Undefined means not read yet, so the notice needs a list that was read and has no entries.
  // Until then the map below gives undefined and nothing is drawn.
  if (portions?.length === 0) return <Notice text={t('kelvo.empty')} />;
  return portions?.map(({ id, fulfillment_state, trading_point_id }) => (
    <Card key={id} title={t('kelvo.sellerPortion')}>
      <Status value={fulfillment_state} t={t} />
      <Value userText title={t('kelvo.point')} value={pointLabel(trading_point_id)} />
      <Button title={t('kelvo.details')} onPress={() => openPortion(workspace, id)} />
    </Card>
  ));
}
