import { StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { isAtDoor } from '../../../buyer/order/order_decisions';
import { Deadline } from '../../../buyer/order/recipient/deadline';
import { orderStyles } from '../../../buyer/order/summary/order_styles';
import { FreeWait } from '../../../buyer/tracking/free_wait';
import { Button } from '../../../ui_kit/controls/button';
import { Notice } from '../../../ui_kit/controls/notice';
import { dotted } from '../../../ui_kit/format/dotted';
import { orderBucket } from '../../../ui_kit/format/order_presentation';
import { type OrderView, scopeOf } from '../order_view';
import type { Turn } from './buyer_turns';

/** What the order needs of the buyer now and after that; else for whom it waits. */
export function WhoseTurn({ view }: { view: OrderView }) {
  const [first, ...later] = view.turns;
  if (!first && view.others.length === 0) return null;
  // The courier may come again, so the money and the code are still asked for.
  const hasLeftAgain = orderBucket(view.order) === 'active' && Boolean(view.delivery?.failed_handoff);
  return (
    <View style={styles.turns}>
      {first && hasLeftAgain && <Notice text={view.t('kelvo.failedHandoff')} />}
      {first && <FirstTurn view={view} turn={first} />}
      {!first &&
        // biome-ignore lint/suspicious/noArrayIndexKey: two refunds of the same sum read alike.
        view.others.map((text, at) => <Notice key={at} text={text} />)}
      {later.map(({ title, about }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two sellers may be owed the same sum, in the same words.
        <OrvaText key={at} style={orderStyles.muted}>
          {dotted(title, about)}
        </OrvaText>
      ))}
    </View>
  );
}

function FirstTurn({ view, turn }: { view: OrderView; turn: Turn }) {
  const { api, order, language, t, session } = view;
  return (
    <View style={[orderStyles.card, styles.first]}>
      <OrvaText role="heading" accessibilityLiveRegion="polite" style={orderStyles.heading}>
        {turn.title}
      </OrvaText>
      {turn.about ? <OrvaText style={orderStyles.muted}>{turn.about}</OrvaText> : null}
      {turn.sum ? <OrvaText style={styles.sum}>{turn.sum}</OrvaText> : null}
      {turn.until ? <Deadline at={turn.until} order={order} t={t} /> : null}
      {isAtDoor(order.delivery_summary) && (
        <FreeWait api={api} order={order} scope={scopeOf(view)} enabled={session.active} language={language} />
      )}
      <Button title={t('kelvo.open')} onPress={() => view.openTurn(turn)} />
    </View>
  );
}

const styles = StyleSheet.create({
  turns: { gap: 8, marginBottom: 14 },
  first: { borderColor: orvaColors.accent, borderWidth: 2 },
  sum: { fontSize: 22, lineHeight: 29, fontWeight: '700' },
});
