/*
 * Draws one line of the cart: picture, name, price or agreed terms, quantity and cost. What the
 * buyer types lives in `useLineQuantity`, which decides when it goes out through `writes`; this
 * component shows the resulting state as an estimate, a note of confirming, a refusal or a retry.
 * Read-only lines use the same layout without controls, and their cost moves up to the top row.
 * Goods whose quantity is not of the known kind keep their name, cost and removal but get no price
 * or stepper.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { IconButton } from '../../ui_kit/controls/icon_button';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { buyerAmount, quantityText, shoppingUnit } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import { lineSourceName, lineSourcePlace } from '../../ui_kit/format/order_presentation';
import { checkoutStyles } from '../checkout/checkout_styles';
import { type BasketLine, hasQuantity } from './basket_records';
import { cartCopy } from './cart_copy';
import { lineName } from './cart_rules';
import { type LineWrites, useLineQuantity } from './line_quantity';
import { LineThumbnail } from './line_thumbnail';
import { estimateCartMoney } from './quantities';
import { QuantityRefusal } from './quantity_refusal';
import { QuantityStepper } from './quantity_stepper';

type Props = {
  line: BasketLine;
  api: KelvoAPI;
  scope: string;
  language: AppLanguage;
  t: Translate;
  disabled: boolean;
  readOnly: boolean;
  mediaEnabled: boolean;
  /**
   * Must stay the same object between renders: a new one would defeat `memo` and rerun the effects
   * that report and commit edits.
   */
  writes: LineWrites;
  /**
   * Undefined while the cart's details are closed, so the reasons appear on the line once the
   * buyer asks for them.
   */
  blockers?: readonly string[];
};

/**
 * The typed text is state of this line, so a keystroke redraws it alone. `memo` spares the others
 * when the cart itself redraws with equal props.
 */
export const CartLine = memo(function CartLine({
  line,
  api,
  scope,
  language,
  t,
  disabled,
  readOnly,
  mediaEnabled,
  writes,
  blockers,
}: Props) {
  const { snapshot, quantity } = line;
  // A read-only line counts as disabled, so no edit of it could ever be committed.
  const entered = useLineQuantity(line, disabled || readOnly, writes);
  const money = (value: unknown) => buyerAmount(value, snapshot.currency_code, language);
  // Observed goods name their place on the line itself, because the group's notes leave it out for
  // them.
  const place = snapshot.source_type === 'ZEMRA_OBSERVED' ? lineSourcePlace(line, language) : '';
  // Guards whatever needs a plain quantity and price. A line that counts sheets, with a price such
  // as `{ each: '0.50' }`, fails it and shows its subtotal alone.
  const isKnown = hasQuantity(line);
  const price = isKnown && `${money(snapshot.unit_price)} / ${shoppingUnit(snapshot.unit, language)}`;
  // The cart draws no seller heading over confirmed goods, so a read-only line carries the
  // seller's name beside its quantity.
  const terms = readOnly
    ? dotted(quantityText(entered.text, snapshot.unit, language), lineSourceName(line, language, t('kelvo.seller')))
    : price;
  // Stops steps and removal. Typing is stopped by `confirming` alone, so the buyer can edit this
  // line while another is being saved; the edit then waits for its turn.
  const isOff = disabled || entered.confirming;
  // Once the text differs from the requested quantity, the server's subtotal no longer fits it and
  // an estimate stands in. At 0.125 each, typing 3 gives 0.38 with two decimals. When the edit is
  // taken or undone, the subtotal returns.
  const cost = (
    <OrvaText testID="orva-cart-line-cost" style={[checkoutStyles.heading, readOnly ? styles.agreed : styles.cost]}>
      {money(entered.isEdited ? estimateCartMoney(snapshot, entered.text) : quantity.goods_subtotal)}
    </OrvaText>
  );
  return (
    <View style={styles.line}>
      <View style={styles.top}>
        <LineThumbnail
          line={line}
          api={api}
          scopeKey={`${scope}:${line.id}`}
          enabled={mediaEnabled}
          language={language}
          t={t}
          size={64}
        />
        <View style={checkoutStyles.fill}>
          <OrvaText numberOfLines={2} style={checkoutStyles.heading}>
            {lineName(line, language, t)}
          </OrvaText>
          {place ? <OrvaText style={checkoutStyles.muted}>{place}</OrvaText> : null}
          {terms ? <OrvaText style={checkoutStyles.muted}>{terms}</OrvaText> : null}
        </View>
        {readOnly ? (
          cost
        ) : (
          <IconButton
            icon="trash2"
            label={cartCopy(language, 'remove')}
            disabled={isOff}
            onPress={() => writes.remove(line)}
          />
        )}
      </View>
      {!readOnly && (
        <View style={styles.bottom}>
          {isKnown && (
            <QuantityStepper
              value={entered.text}
              unit={snapshot.unit}
              terms={snapshot}
              language={language}
              label={shoppingCopy(language, 'quantity')}
              editable={!entered.confirming}
              stepsDisabled={isOff}
              onType={entered.type}
              onStep={entered.step}
              onEnd={entered.end}
            />
          )}
          {cost}
        </View>
      )}
      {entered.isEdited && entered.isValid && (
        <OrvaText style={[checkoutStyles.muted, styles.end]}>
          {cartCopy(language, entered.confirming ? 'confirming' : 'estimate')}
        </OrvaText>
      )}
      {isKnown && !entered.isValid && <QuantityRefusal terms={snapshot} unit={snapshot.unit} language={language} />}
      {entered.failed && (
        <Button compact secondary title={t('kelvo.retryRead')} disabled={disabled} onPress={entered.end} />
      )}
      <Blockers values={blockers} t={t} audience="BUYER" language={language} />
    </View>
  );
});

/**
 * `agreed` is capped at 40% because it shares the top row with the name; `cost` has the bottom row
 * and fills what the stepper leaves.
 */
const styles = StyleSheet.create({
  line: { gap: 8, paddingVertical: 12, borderBottomWidth: 1, borderBottomColor: orvaColors.border },
  top: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  bottom: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  cost: { flexGrow: 1, textAlign: 'right' },
  agreed: { maxWidth: '40%', textAlign: 'right' },
  end: { textAlign: 'right' },
});
