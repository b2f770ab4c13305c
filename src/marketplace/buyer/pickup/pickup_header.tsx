import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { isAwaiting } from '../../protocol/codes/purpose_code';
import { MoneyRow } from '../../ui_kit/controls/money_row';
import { Notice } from '../../ui_kit/controls/notice';
import { orderSurfaceText } from '../../ui_kit/copy/order_surface_text';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { type StepProps, Tick } from './pickup_steps';
import { mayReceive } from './pickup_task';

type FactProps = { icon: ComponentProps<typeof OrvaIcon>['name']; title: string; value: string | null | undefined };

function PickupFact({ icon, title, value }: FactProps) {
  return (
    <View style={styles.fact}>
      <OrvaIcon name={icon} size={22} />
      <View style={styles.words}>
        <OrvaText style={kitStyles.muted}>{title}</OrvaText>
        <OrvaText style={kitStyles.text}>{value}</OrvaText>
      </View>
    </View>
  );
}

/** With the open panel below it, which has the place and the sums, the header is no `isSummary`. */
export function PickupHeader({ pickup, task, scope, isSummary }: StepProps & { isSummary: boolean }) {
  const { text, language, t } = pickup;
  const { actual_zemra_goods_reimbursement, zemra_service_fee, total, currency } = scope.settlement.components;
  const isReceived = task.state === 'RECEIVED';
  return (
    <View style={styles.header}>
      <OrvaText role="heading" accessibilityLiveRegion="polite" style={kitStyles.title}>
        {text(isReceived ? 'received' : 'ready')}
      </OrvaText>
      <OrvaText style={kitStyles.muted}>{orderSurfaceText(language, 'goodsCollected')}</OrvaText>
      {isSummary && (
        <>
          <PickupFact icon="map-pin" title={text('place')} value={pickup.place} />
          {!isReceived && (
            <PickupFact
              icon="user-round"
              title={orderSurfaceText(language, 'recipient')}
              value={orderSurfaceText(language, 'youWithCode')}
            />
          )}
          <MoneyRow
            title={t('kelvo.goodsSubtotal')}
            value={buyerAmount(actual_zemra_goods_reimbursement, currency, language)}
          />
          <MoneyRow title={text('fee')} value={buyerAmount(zemra_service_fee, currency, language)} />
          <MoneyRow strong title={orderSurfaceText(language, 'total')} value={buyerAmount(total, currency, language)} />
          {!isReceived && <Notice text={orderSurfaceText(language, 'showCode')} />}
          {mayReceive(task) && !isAwaiting(task.challenges?.goods) && (
            <Tick pickup={pickup} statement="goods" title="issueGoods" />
          )}
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { gap: 4 },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 6 },
  words: { flex: 1 },
});
