/*
 * Draws the category pills of a catalogue and the buttons that page through them. Neither
 * component keeps state: the choice and the paging cursor come from the view, and presses go back
 * as partial changes. The paging part knows nothing of categories, so the comparison panel uses it
 * for its groups too.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import { Button } from '../../../ui_kit/controls/button';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../../ui_kit/copy/shopping_copy';
import { shoppingLabel } from '../../../ui_kit/format/labels';
import { BuyerCategoryPill, PillGroup } from '../../shopping/pill';
import { publicOfferTitle } from '../../sources/public_offer';
import type { CatalogueView, ChangeView } from '../catalogue_view';
import { NEW_SELECTION } from '../catalogue_view';
import type { Facets } from '../offers_query';

/** Steps through a list of filters that comes in pages of its own: on, or back to the first. */
export function FilterPaging({
  next,
  after,
  onAfter,
  moreTitle,
  disabled,
  t,
}: {
  next: string | null | undefined;
  /**
   * Null means the first page. Earlier cursors are not remembered, so going back from the third
   * page lands on the first, not the second.
   */
  after: string | null;
  onAfter: (after: string | null) => void;
  moreTitle?: string;
  disabled: boolean;
  t: Translate;
}) {
  return (
    <>
      {next ? (
        <Button
          compact
          secondary
          title={moreTitle ?? t('kelvo.market.facetsMore')}
          disabled={disabled}
          onPress={() => onAfter(next)}
        />
      ) : null}
      {after !== null && (
        <Button compact secondary title={t('kelvo.previous')} disabled={disabled} onPress={() => onAfter(null)} />
      )}
    </>
  );
}

export function Categories({
  facets,
  view,
  change,
  disabled,
  language,
  t,
}: {
  facets: Facets | null | undefined;
  view: CatalogueView;
  change: ChangeView;
  disabled: boolean;
  language: AppLanguage;
  t: Translate;
}) {
  // The null category is the "all" pill. category is written after NEW_SELECTION is spread, so it
  // wins over a value the constant may hold for it.
  const pill = (category: string | null, title: string) => (
    <BuyerCategoryPill
      key={category}
      title={title}
      selected={view.category === category}
      disabled={disabled}
      onPress={() => change({ ...NEW_SELECTION, category })}
    />
  );
  // Without facets the "all" pill still shows, and so does the way back when facetAfter is set,
  // because both depend on the view and not on the answer. A chosen category outside the current
  // page of facets has no pill that shows it as selected.
  return (
    <>
      <PillGroup label={shoppingCopy(language, 'categories')}>
        {pill(null, shoppingCopy(language, 'all'))}
        {facets?.items.map((facet) =>
          pill(facet.id, shoppingLabel(publicOfferTitle(facet, language, t), language, null, 'category')),
        )}
      </PillGroup>
      <FilterPaging
        next={facets?.next_after}
        after={view.facetAfter}
        onAfter={(facetAfter) => change({ facetAfter })}
        disabled={disabled}
        t={t}
      />
    </>
  );
}
