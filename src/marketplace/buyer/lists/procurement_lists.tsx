/*
 * Draws the buyer's saved purchase lists, from a single button to a full window in which a list is
 * saved, opened, priced and repeated as a new basket. One call of `usePurchaseLists` supplies the
 * pages, the chosen list, its preview, the draft and the writes, and every part gets it as
 * `lists`. The window keeps for itself just the save form, the help and whether something was
 * saved. What is shown follows from `lists`: no list means the form and the saved lists, a list
 * means its goods, and a preview adds the exposure and the consent. The footer's button moves
 * along the same steps.
 */
import { useContext, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { foodText } from '../../discovery/shopping/food_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { Field } from '../../ui_kit/controls/field';
import { IconButton } from '../../ui_kit/controls/icon_button';
import { Notice } from '../../ui_kit/controls/notice';
import { PageTurns } from '../../ui_kit/controls/page_turns';
import { businessCopy } from '../../ui_kit/copy/business_copy';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { buyerAmount, quantityUnit } from '../../ui_kit/format/amounts';
import { publicProductName } from '../../ui_kit/format/product_name';
import { FrameWaysOut } from '../../ui_kit/frame/unsettled_write';
import { LineThumbnail } from '../basket/line_thumbnail';
import { QuantityStepper } from '../basket/quantity_stepper';
import { savedAddressTitle } from '../checkout/address_choice';
import { CheckoutAction, ConsentBox } from '../checkout/checkout_controls';
import { checkoutStyles } from '../checkout/checkout_styles';
import type { BuyerOrder } from '../checkout/order_record';
import { PageWindow } from '../checkout/page_window';
import { listText } from './list_copy';
import {
  deliveryWindow,
  emptyListForm,
  type ListForm,
  type ListRow,
  listRows,
  type PurchaseList,
  saveListBody,
} from './list_records';
import { type ListsInputs, type PurchaseLists, usePurchaseLists } from './use_purchase_lists';

type Props = ListsInputs & { language: AppLanguage; t: Translate };
/**
 * `isOff` is worked out once in the window, so that the parts lock their buttons by one rule.
 */
type PartProps = Props & { lists: PurchaseLists; isOff: boolean };

export function ProcurementLists(props: Props) {
  // A change of actor or generation gives a new key, and React then drops all state below: an open
  // window, typed text and a chosen list don't pass from one sign-in to the next.
  return <ListsOfOneSignIn key={`${props.actor}:${props.generation}`} {...props} />;
}

function ListsOfOneSignIn(props: Props) {
  const { language, t, order, enabled } = props;
  const [open, setOpen] = useState(false);
  const [helpShown, setHelpShown] = useState(false);
  const [form, setForm] = useState(emptyListForm);
  const [isSaved, setSaved] = useState(false);
  // This has to stay above the early return, because React needs the same hooks at every drawing.
  // `open` tells the hook whether the window is showing.
  const lists = usePurchaseLists(props, open, useContext(FrameWaysOut) !== null);
  if (!open)
    return (
      <Button compact secondary title={foodText(language, 'saved')} disabled={!enabled} onPress={() => setOpen(true)} />
    );

  // Buttons are off while the parent says so, while a call runs, or while the screen isn't
  // enabled. The text fields don't follow this flag, so typing can go on.
  const part = { ...props, lists, isOff: props.disabled || lists.busy || !enabled };
  // The form isn't reset here: a half-filled list is still there when the window is opened again.
  // The saved notice is reset, which brings the form back after a save.
  const close = () => {
    lists.leaveList();
    setHelpShown(false);
    setSaved(false);
    setOpen(false);
  };
  // Back has two meanings: from a list it returns to all lists, and from there it closes the
  // window. Close leaves both at once.
  return (
    <PageWindow
      title={listText(language, lists.list ? 'repeat' : 'lists')}
      subtitle={lists.list?.data.name}
      animation="slide"
      backLabel={t('kelvo.back')}
      onBack={lists.list ? lists.leaveList : close}
      onClose={close}
      headerEnd={<IconButton icon="circle-help" label={t('kelvo.help')} onPress={() => setHelpShown(!helpShown)} />}
      failure={lists.failure && failureOf(lists.failure, language)}
      footer={<MainButton {...part} />}
    >
      {helpShown && <Notice text={foodText(language, 'repeatHelp')} />}
      {helpShown && <Notice text={foodText(language, 'corporateHelp')} />}
      {lists.busy && <Notice text={t('kelvo.loading')} />}
      {order && !lists.list && !isSaved && (
        <SaveForm
          {...part}
          order={order}
          form={form}
          setForm={setForm}
          onSaved={() => {
            // The form is emptied after a successful save and not before, so a failed save leaves
            // the text for another try. The notice then takes the form's place until the window is
            // closed.
            setForm(emptyListForm);
            setSaved(true);
          }}
        />
      )}
      {isSaved && !lists.list && <Notice text={listText(language, 'saved')} />}
      {lists.list ? <ListDetail {...part} list={lists.list} /> : <SavedLists {...part} />}
    </PageWindow>
  );
}

/**
 * Going over the budget is the one failure with its own advice; any other code gets the general
 * text.
 */
const failureOf = (code: string, language: AppLanguage): string =>
  code === 'PROCUREMENT_BUDGET_EXCEEDED' ? listText(language, 'overBudget') : foodText(language, 'error');

function MainButton({ lists, isOff, language }: PartProps) {
  // The footer opens the first list of the page on show, so on a later page this is that page's
  // first one.
  const first = lists.page?.results[0];
  const button = (title: string, isPossible: boolean, onPress: () => unknown) => (
    <Button presentation="primary" title={title} disabled={isOff || !isPossible} onPress={onPress} />
  );
  // The order of these checks sets the steps: choose a list, check its terms, then create the
  // basket. When an edit takes the preview away, the button falls back from the last step to the
  // check.
  if (!lists.list) return button(listText(language, 'open'), Boolean(first), () => first && lists.choose(first.id));
  if (!lists.preview) return button(foodText(language, 'preview'), lists.canCheck, lists.check);
  return button(foodText(language, 'draft'), lists.canRepeat, lists.repeat);
}

function SaveForm({
  lists,
  isOff,
  order,
  form,
  setForm,
  onSaved,
  language,
  t,
}: PartProps & { order: BuyerOrder; form: ListForm; setForm: (form: ListForm) => void; onSaved: () => void }) {
  // Worked out anew at each drawing, so the save button follows the typing. Null, for a blank name
  // or a bad window, keeps it off.
  const body = saveListBody(form, order);
  // The address is left out of the typed fields because it is chosen with the buttons below and
  // not written.
  const field = (name: Exclude<keyof ListForm, 'savedAddressId'>) => (
    <Field
      title={foodText(language, name === 'name' ? 'listName' : name)}
      value={form[name]}
      onChange={(text) => setForm({ ...form, [name]: text })}
    />
  );
  // The date message is shown as soon as the window can't be used. With a start typed and no end
  // yet, it is there until the end is filled in; with both empty it isn't.
  return (
    <Card>
      {field('name')}
      {field('quality')}
      {field('packaging')}
      {lists.addresses.map((saved) => (
        <Button
          key={saved.id}
          literal
          title={savedAddressTitle(saved, t)}
          checked={saved.id === form.savedAddressId}
          disabled={isOff}
          onPress={() => setForm({ ...form, savedAddressId: saved.id })}
        />
      ))}
      {field('deliveryFrom')}
      {field('deliveryUntil')}
      <Notice text={foodText(language, 'dateHelp')} />
      {!deliveryWindow(form, order) && (
        <OrvaText accessibilityLiveRegion="polite" style={kitStyles.error}>
          {businessCopy(language, 'dateInvalid')}
        </OrvaText>
      )}
      <Button
        title={foodText(language, 'saveList')}
        disabled={isOff || !body}
        onPress={() => body && lists.save(body, onSaved)}
      />
    </Card>
  );
}

function SavedLists({ lists, isOff, language, t }: PartProps) {
  // A page that isn't loaded looks like an empty one after these defaults. That is why the empty
  // notice also asks for `lists.page`, and why the refresh button, which asks again for the
  // current cursor, needs a failure and no page.
  const { results = [], next_after } = lists.page ?? {};
  // A count of 0 is still written, as in "Items: 0"; null or undefined leaves the count out.
  return (
    <View style={checkoutStyles.summary}>
      {results.map(({ id, name, line_count }) => (
        <CheckoutAction
          key={id}
          icon="clipboard-check"
          title={name}
          actionLabel={name}
          detail={
            (line_count == null ? '' : `${listText(language, 'items')}: ${line_count} · `) +
            listText(language, 'preferences')
          }
          onPress={isOff ? undefined : () => lists.choose(id)}
        />
      ))}
      {lists.page && results.length === 0 && !lists.busy && <Notice text={t('kelvo.empty')} />}
      {!lists.page && lists.failure && !lists.busy && (
        <Button secondary title={t('kelvo.refresh')} disabled={isOff} onPress={() => lists.showPage(lists.cursor)} />
      )}
      <OrvaText style={checkoutStyles.muted}>{listText(language, 'check')}</OrvaText>
      <PageTurns
        {...cursorPaging({ cursor: lists.cursor, nextCursor: next_after }, lists.showPage)}
        t={t}
        disabled={isOff}
      />
    </View>
  );
}

function ListDetail({ list, ...part }: PartProps & { list: PurchaseList }) {
  const { lists, isOff, language, t } = part;
  // Undefined until the terms are checked. The consent box is tied to it, so a buyer can't agree
  // before there is an exposure to agree to.
  const totals = lists.preview?.data.totals;
  // The budget stays editable after a check, as it is the way out when the goods cost more than
  // the maximum.
  return (
    <View style={checkoutStyles.page}>
      {listRows(list, lists.preview).map((row) => (
        <GoodsRow key={row.id} {...part} row={row} />
      ))}
      <Field
        compact
        number
        title={foodText(language, 'budget')}
        value={lists.draft.budget}
        onChange={lists.setBudget}
      />
      {totals && (
        <View>
          <OrvaText style={checkoutStyles.muted}>
            {[
              t('kelvo.maximumExposure'),
              buyerAmount(totals.maximum_goods_exposure, totals.currency_code, language),
            ].join(' · ')}
          </OrvaText>
          <ConsentBox
            label={foodText(language, 'consent')}
            checked={lists.consent}
            disabled={isOff}
            onChange={lists.setConsent}
          />
          {lists.hasGoodsInBasket && <Notice text={t('kelvo.blocker.KELVO_LEGACY_BASKET_PRESERVED')} />}
        </View>
      )}
    </View>
  );
}

function GoodsRow({ row, lists, isOff, api, enabled, language, t }: PartProps & { row: ListRow }) {
  const { id, intent, snapshot } = row;
  // Price and subtotal use the currency of the row's own snapshot, while the exposure below the
  // rows uses that of the preview's totals.
  const money = (value: unknown) => buyerAmount(value, snapshot?.currency_code, language);
  // The price is for one unit, hence the fixed '1'. It is built even without a snapshot, but drawn
  // only with one.
  const price = `${foodText(language, 'freshPrice')} · ${money(snapshot?.unit_price)} / ${quantityUnit('1', snapshot?.unit, language)}`;
  // Typing and stepping write to the same draft entry under the row's id, so the two can't drift
  // apart. The draft holds text, and a missing entry is shown as an empty field.
  const setQuantity = (text: string) => lists.setOfLine('quantities', id, text);
  // Goods without a snapshot get a plain icon and the name from the intent. Typing stops only
  // while a call runs, whereas the steps stop whenever `isOff` is set. A FIND_FOR_ME line also
  // asks for its own maximum.
  return (
    <View style={styles.row}>
      {snapshot ? (
        <LineThumbnail
          line={row}
          api={api}
          scopeKey={lists.signature}
          enabled={enabled}
          language={language}
          t={t}
          size={66}
        />
      ) : (
        <View style={[checkoutStyles.icon, styles.tile]}>
          <OrvaIcon name="package" />
        </View>
      )}
      <View style={styles.facts}>
        <OrvaText style={checkoutStyles.heading}>
          {publicProductName(snapshot, language) || intent?.preferred_name}
        </OrvaText>
        {snapshot && <OrvaText style={checkoutStyles.muted}>{price}</OrvaText>}
        {snapshot && row.subtotal ? <OrvaText style={checkoutStyles.heading}>{money(row.subtotal)}</OrvaText> : null}
        <QuantityStepper
          value={lists.draft.quantities[id] ?? ''}
          unit={snapshot?.unit ?? intent?.unit}
          terms={row.terms}
          language={language}
          label={t('kelvo.quantity')}
          editable={!lists.busy}
          stepsDisabled={isOff}
          onType={setQuantity}
          onStep={setQuantity}
        />
        {intent?.source_type === 'FIND_FOR_ME' && (
          <Field
            number
            title={t('kelvo.maximumExposure')}
            value={lists.draft.findMaximums[id]}
            onChange={(text) => lists.setOfLine('findMaximums', id, text)}
          />
        )}
      </View>
    </View>
  );
}

/**
 * The tile is as large as the thumbnail, 66 by 66, so names line up whether or not a row has a
 * snapshot.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  tile: { width: 66, height: 66 },
  facts: { flex: 1, gap: 4 },
});
