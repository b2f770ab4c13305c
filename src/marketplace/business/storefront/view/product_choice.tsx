/*
 * Lets the seller tie a listing to a catalogue product, or to a category template when no product
 * is chosen. ProductChooser offers products as radio rows, and CatalogueSection offers products,
 * scan hints and categories in a collapsible group. Both take their list, search field and
 * selection handlers from useCatalogue, so the rules for a scanned product are the same in each.
 * Choices are written to the store through the listing editor's functions or page.set, and the
 * views then follow from the state.
 */
import { Pressable, StyleSheet } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Field } from '../../../ui_kit/controls/field';
import { InlineSearch } from '../../../ui_kit/controls/inline_search';
import { Notice } from '../../../ui_kit/controls/notice';
import { shoppingUnit } from '../../../ui_kit/format/amounts';
import { dotted } from '../../../ui_kit/format/dotted';
import { BusinessDetails } from '../../../ui_kit/looks/business/business_groups';
import { businessStyles } from '../../../ui_kit/looks/business/business_styles';
import { useBusinessOptions } from '../../../ui_kit/looks/business_page/business_options';
import { type CatalogueCategory, type CatalogueProduct, productName } from '../offer_records';
import { catalogPage, selectProduct, selectTemplate } from '../store/listing_editor';
import { isDisabled, listingPolicy, PAGE_SIZE } from '../store/storefront_state';
import { sellerEditorText } from '../storefront_copy';
import { useStorefront, useStorefrontState } from './storefront_context';

/**
 * Gathers the catalogue state and turns it into props that can be spread onto a search field or a
 * product button. The scan comes from the context, not from the store, so it is read separately.
 */
function useCatalogue() {
  const { page, scan, language, t } = useStorefront();
  const state = useStorefrontState((state) => ({
    products: state.products,
    categories: state.categories,
    chosen: state.product,
    searchText: state.searchText,
    disabled: isDisabled(state),
  }));
  return {
    ...state,
    /** A scanned product can't be exchanged. */
    isFixed: Boolean(scan?.productId),
    search: {
      value: state.searchText,
      // This changes the text only; the catalogue is fetched when a search button calls
      // catalogPage.
      onChange: (searchText: string) => page.set({ searchText }),
    },
    // With a scanned product "A", the row for "A" stays enabled and the row for "B" is disabled.
    // Without a scanned id, the fallback compares each product's id with itself, so this condition
    // disables nothing.
    choiceOf: (product: CatalogueProduct) => ({
      title: dotted(t('kelvo.store.match'), productName(product, language)),
      checked: product.id === state.chosen?.id,
      disabled: state.disabled || (scan?.productId ?? product.id) !== product.id,
      onPress: () => selectProduct(page, product),
    }),
  };
}

/** The business look's first step of a new listing. */
export function ProductChooser() {
  const { page, language, t } = useStorefront();
  const { products, disabled, isFixed, search, choiceOf } = useCatalogue();
  const options = useBusinessOptions();
  // Goes on without a catalogue product: the choice is dropped, the draft is marked as changed and
  // the choosing step ends. The options group is then shown, if the surrounding page provides one.
  function byName() {
    page.set({ product: null, dirty: true, choosing: false });
    options?.show();
  }
  // The empty notice is held back while the controls are disabled. A search begins at catalogue
  // offset 0, and going on by name is blocked for a scanned product because byName would remove
  // it.
  return (
    <>
      <InlineSearch
        {...search}
        label={t('kelvo.store.matchSearch')}
        disabled={disabled}
        onSearch={() => catalogPage(page, 0)}
      />
      <OrvaText role="heading" style={[businessStyles.heading, styles.heading]}>
        {sellerEditorText(language, 'suitable')}
      </OrvaText>
      {products?.length === 0 && !disabled && <Notice text={t('kelvo.empty')} />}
      {products?.map((product) => {
        // Title and checked are taken out because Pressable gets them as aria-label and
        // aria-checked. What remains in press is disabled and onPress, and disabled is used once
        // more for the style.
        const { title, checked, ...press } = choiceOf(product);
        return (
          <Pressable
            key={product.id}
            {...press}
            role="radio"
            aria-label={title}
            aria-checked={checked}
            style={[
              businessStyles.choice,
              styles.product,
              checked && styles.chosen,
              press.disabled && businessStyles.disabled,
            ]}
          >
            <OrvaText style={[businessStyles.choiceText, businessStyles.filling]}>
              {productName(product, language)}
            </OrvaText>
            <OrvaText style={businessStyles.label}>{shoppingUnit(product.unit, language)}</OrvaText>
          </Pressable>
        );
      })}
      <OrvaText role="heading" style={[businessStyles.heading, styles.heading]}>
        {sellerEditorText(language, 'notFound')}
      </OrvaText>
      <Notice text={sellerEditorText(language, 'noMatchHelp')} />
      <Button title={sellerEditorText(language, 'byName')} secondary disabled={disabled || isFixed} onPress={byName} />
    </>
  );
}

/**
 * Draws one button for each entry of the category's listing_templates. The entry's key identifies
 * the template, and its unit tells the buttons of one category apart.
 */
function CategoryCard({ category }: { category: CatalogueCategory }) {
  const { page, language, t } = useStorefront();
  // A template key is matched only within its own category. If "piece" is chosen in category 1,
  // category 2 reads null here, so a button with the same key there stays unchecked.
  const chosen = useStorefrontState((state) => (state.category?.id === category.id ? state.template : null));
  const disabled = useStorefrontState(isDisabled);
  const name = productName(category, language);
  return (
    <Card title={name}>
      {Object.entries(category.listing_templates).map(([key, { unit }]) => (
        <Button
          key={key}
          title={`${dotted(t('kelvo.store.useCategory'), name)} / ${shoppingUnit(unit, language)}`}
          checked={key === chosen}
          disabled={disabled}
          onPress={() => selectTemplate(page, category, key)}
        />
      ))}
    </Card>
  );
}

export function CatalogueSection() {
  const { page, scan, scopeKey, language, t } = useStorefront();
  const { products, categories, chosen, disabled, isFixed, search, choiceOf } = useCatalogue();
  // Without a policy the section starts expanded and has no summary. With one, its name is the
  // summary, or the category's name if the policy's is empty.
  const policy = useStorefrontState(listingPolicy);
  const category = useStorefrontState((state) => state.category);
  const title = t('kelvo.store.matchSearch');
  // Shared by the buttons that depend only on the disabled state. The no-match button is written
  // out in full because a scanned product must block it as well.
  const action = { secondary: true, disabled };
  // The identity changes with the scope, the product or the category; an unset id becomes null in
  // the JSON text. A scan hint only fills in the search text, so the search button still has to be
  // pressed. Categories appear only while no product is chosen, and the button for more reads
  // catalogOffset when it is pressed, then adds PAGE_SIZE.
  return (
    <BusinessDetails
      title={title}
      identity={JSON.stringify([scopeKey, chosen?.id, category?.id])}
      summary={policy && (productName(policy, language) || productName(category, language))}
      defaultExpanded={!policy}
    >
      <Field {...search} title={title} />
      <Button {...action} title={t('kelvo.search')} onPress={() => catalogPage(page, 0)} />
      {scan?.hints?.items.map(({ product_id, name }) => (
        <Button
          key={product_id}
          {...action}
          title={dotted(title, name)}
          onPress={() => page.set({ searchText: name, dirty: true })}
        />
      ))}
      {products?.map((product) => (
        <Button key={product.id} {...choiceOf(product)} />
      ))}
      <Button
        title={t('kelvo.store.noMatch')}
        secondary
        disabled={disabled || isFixed}
        onPress={() => page.set({ product: null, dirty: true })}
      />
      {!chosen && categories.map((one) => <CategoryCard key={one.id} category={one} />)}
      <Button
        {...action}
        title={t('kelvo.store.moreCatalog')}
        onPress={() => catalogPage(page, page.get().catalogOffset + PAGE_SIZE)}
      />
    </BusinessDetails>
  );
}

/**
 * chosen comes after product in the row's style array, so its background replaces the surface
 * colour on the checked row.
 */
const styles = StyleSheet.create({
  heading: { marginTop: 10, marginBottom: 0 },
  product: { marginVertical: 0, paddingHorizontal: 14, backgroundColor: orvaColors.surface },
  chosen: { borderColor: orvaColors.text, backgroundColor: orvaColors.soft },
});
