/*
 * Holds the inputs of the listing form. They read their part of the draft from the shared
 * storefront state and write through edit, so none keeps a value of its own. Selects, buttons and
 * the photo tile check isDisabled themselves, while DraftField leaves that to the FieldsLocked
 * around the form. The photo tile edits no draft: it shows how fresh the photo is and calls
 * openPhoto.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { CompactSelect } from '../../../../visual_kit/shop/compact_select';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { observationChoicePlaceholder, observationDetailOptions } from '../../../discovery/sources/observation';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Field } from '../../../ui_kit/controls/field';
import { VisibleActions } from '../../../ui_kit/controls/visible_actions';
import { businessFormCopy } from '../../../ui_kit/copy/business/business_page_copy';
import { withDecimalPoint } from '../../../ui_kit/format/amounts';
import { dotted } from '../../../ui_kit/format/dotted';
import { statusText } from '../../../ui_kit/format/status_text';
import { businessStyles } from '../../../ui_kit/looks/business/business_styles';
import type { FieldProps } from '../../../ui_kit/looks/control_props';
import type { ListingDraft } from '../listing_draft';
import { edit } from '../store/listing_editor';
import { openPhoto } from '../store/offer_commands';
import { isDisabled, listingPolicy } from '../store/storefront_state';
import { sellerEditorText } from '../storefront_copy';
import { useStorefront, useStorefrontState } from './storefront_context';

/**
 * Attributes are a nested object, so they are kept out of the names that the text and select
 * fields accept.
 */
type TextName = Exclude<keyof ListingDraft, 'attributes'>;

export function DraftField({ name, ...field }: { name: TextName } & Omit<FieldProps, 'value' | 'onChange'>) {
  const { page } = useStorefront();
  const value = useStorefrontState((state) => state.draft[name]);
  // A numeric field's text goes through withDecimalPoint before it reaches the draft, so the field
  // then shows the converted text.
  const onChange = (text: string) => edit(page, { [name]: field.number ? withDecimalPoint(text) : text });
  return <Field {...field} value={value} onChange={onChange} />;
}

type SelectProps = { name: TextName; title: string; options: Array<{ value: string; label: string }> };

function DraftSelect({ name, title, options }: SelectProps) {
  const { page, language } = useStorefront();
  // A value that matches no option is also passed as the placeholder, which gives the select a
  // text for it instead of asking for a first choice.
  const value = useStorefrontState((state) => state.draft[name]);
  const disabled = useStorefrontState(isDisabled);
  return (
    <View style={businessStyles.field}>
      <OrvaText style={businessStyles.label}>{title}</OrvaText>
      <CompactSelect
        title={title}
        value={value}
        options={options}
        placeholder={value || observationChoicePlaceholder(language)}
        enabled={!disabled}
        onChange={(chosen) => edit(page, { [name]: chosen })}
      />
    </View>
  );
}

export function SaleFields() {
  const { hasBusinessLook, language, t } = useStorefront();
  const currency = useStorefrontState((state) => state.draft.currency_code);
  const states = ['AVAILABLE', 'UNAVAILABLE', 'SOLD_OUT'].map((value) => ({ value, label: statusText(value, t) }));
  // The business look has no currency row, so the currency joins the label, which then ends in ",
  // EUR" for a draft in EUR.
  const price = hasBusinessLook ? `${sellerEditorText(language, 'price')}, ${currency}` : t('kelvo.price');
  const stock = hasBusinessLook ? sellerEditorText(language, 'stock') : t('kelvo.store.stock');
  return (
    <>
      <View style={styles.pair}>
        <View style={businessStyles.filling}>
          <DraftField name="unit_price" title={price} number compact />
        </View>
        <View style={businessStyles.filling}>
          <DraftField name="stock_quantity" title={stock} number compact />
        </View>
      </View>
      <DraftSelect name="availability" title={businessFormCopy(language, 'availability')} options={states} />
    </>
  );
}

export function DescribingFields() {
  const { language, t } = useStorefront();
  // The label doubles as the value, so the draft stores the readable text in the current language
  // and not the code. After a change of language a stored text may match no option, and
  // DraftSelect then passes it as the placeholder. UNKNOWN cannot be picked.
  const packs = observationDetailOptions(language, 'packaging_observation')
    .filter(({ value }) => value !== 'UNKNOWN')
    .map(({ label }) => ({ value: label, label }));
  return (
    <>
      <DraftField name="description" title={t('kelvo.store.description')} multiline />
      <DraftField name="variant" title={t('kelvo.store.variant')} />
      <DraftSelect name="pack_description" title={t('kelvo.store.pack')} options={packs} />
    </>
  );
}

export function StockConfidence() {
  const { page, t } = useStorefront();
  const chosen = useStorefrontState((state) => state.draft.stock_confidence);
  const disabled = useStorefrontState(isDisabled);
  // The first choice has no code of its own: its label key falls back to UNKNOWN, but the draft
  // gets the bare value, so UNKNOWN is not written.
  return ['', 'LOW', 'MEDIUM', 'HIGH'].map((value) => (
    <Button
      key={value}
      title={t(`kelvo.store.stock.${value || 'UNKNOWN'}`)}
      checked={value === chosen}
      disabled={disabled}
      onPress={() => edit(page, { stock_confidence: value })}
    />
  ));
}

export function AttributeCards() {
  const { page } = useStorefront();
  const policy = useStorefrontState(listingPolicy);
  const attributes = useStorefrontState((state) => state.draft.attributes);
  const disabled = useStorefrontState(isDisabled);
  // The cards come from the policy, so without one there are none. A press sends the whole
  // attributes object with one entry replaced, so that the other picks go along. The check uses
  // ===, so a stored "1" does not mark a value of 1 although both are labelled alike. A pick can
  // be changed here but not cleared.
  return Object.entries(policy?.attributes ?? {}).map(([name, { values }]) => (
    <Card key={name} title={name}>
      <VisibleActions>
        {values.map((value) => (
          <Button
            key={String(value)}
            title={String(value)}
            checked={attributes[name] === value}
            disabled={disabled}
            onPress={() => edit(page, { attributes: { ...attributes, [name]: value } })}
          />
        ))}
      </VisibleActions>
    </Card>
  ));
}

export function PhotoTile() {
  const { page, language, t } = useStorefront();
  // Without a preview the photo counts as not current, so the tile asks for one in the accent
  // colours.
  const isCurrent = useStorefrontState((state) => state.preview?.freshness.PHOTO === 'CURRENT');
  // The hook must stay on the left of ||. On the right it would be skipped when photos are not
  // allowed, and React needs the same hooks in each render.
  const disabled = useStorefrontState(isDisabled) || !page.place.canPhoto;
  const title = isCurrent
    ? dotted(sellerEditorText(language, 'photo'), statusText('CURRENT', t))
    : sellerEditorText(language, 'camera');
  const action = sellerEditorText(language, 'capture');
  return (
    <Pressable
      role="button"
      aria-label={dotted(action, title)}
      disabled={disabled}
      onPress={() => openPhoto(page)}
      style={[businessStyles.choice, styles.tile, !isCurrent && styles.wanted, disabled && businessStyles.disabled]}
    >
      <OrvaIcon name={isCurrent ? 'circle-check' : 'camera'} size={28} />
      <View style={businessStyles.filling}>
        <OrvaText style={[businessStyles.choiceText, styles.strong]}>{title}</OrvaText>
        <OrvaText style={businessStyles.choiceText}>{action}</OrvaText>
      </View>
      <OrvaIcon name="chevron-right" size={20} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', alignItems: 'flex-end', columnGap: 12 },
  tile: { gap: 12, padding: 14, backgroundColor: orvaColors.surface },
  wanted: { borderColor: orvaColors.accent, backgroundColor: orvaColors.soft },
  strong: { fontWeight: '600' },
});
