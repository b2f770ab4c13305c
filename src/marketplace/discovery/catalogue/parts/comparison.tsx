/*
 * Lets a buyer pick a group of comparable products, order its offers by price and see how the
 * prices spread. The panel reads the groups from the page and the choice from the view, and turns
 * each press into a partial change of that view. The next query takes its group, specification and
 * order from there. The summary card calculates nothing; it shows the figures that came with the
 * page.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import { fieldsOf, textOf } from '../../../../toolkit/lenient_values';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { presentationText } from '../../../../visual_kit/shop/presentation_texts';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { dotted } from '../../../ui_kit/format/dotted';
import { amount } from '../../../ui_kit/format/reads';
import { codeText } from '../../../ui_kit/format/status_text';
import { publicOfferTitle } from '../../sources/public_offer';
import type { CatalogueView, ChangeView } from '../catalogue_view';
import { NO_COMPARISON } from '../catalogue_view';
import type { OffersPage, PriceSummary } from '../offers_query';
import { FilterPaging } from './categories';

export function ComparisonPanel({
  page,
  stale,
  loading,
  view,
  change,
  language,
  t,
}: {
  /**
   * Null while there is no answer; the groups are then absent, but the reset and sort buttons
   * remain, as they depend on the view.
   */
  page: OffersPage | null;
  /**
   * Blocks only the choice of a group, which would send back a record from an outdated page.
   * Paging, reset and sorting wait for loading alone.
   */
  stale: boolean;
  loading: boolean;
  view: CatalogueView;
  change: ChangeView;
  language: AppLanguage;
  t: Translate;
}) {
  // Choosing a group sets its id, its record and the ID order in one change, so the id never goes
  // out with another group's specification and a price order doesn't carry over. The sort buttons
  // need a chosen group because catalogueQuery throws on a price order without one, and they are
  // offered for OFFERS only. In a group's title the attribute values are joined without their
  // names: { colour: 'red', size: 'M' } reads "red / M".
  return (
    <>
      <Notice text={t('kelvo.market.comparisonHelp')} />
      {page?.comparison_groups?.items.map((entry) => (
        <Button
          key={entry.group_id}
          title={dotted(
            publicOfferTitle(entry, language, t),
            Object.values(fieldsOf(entry.group.attributes)).join(' / '),
            codeText(t, 'kelvo.market.unit.', textOf(entry.group.base_unit), 'kelvo.market.unit'),
          )}
          checked={entry.group_id === view.comparison}
          disabled={loading || stale}
          onPress={() => change({ comparison: entry.group_id, comparisonSpec: entry.group, sort: 'ID' })}
        />
      ))}
      <FilterPaging
        next={page?.comparison_groups?.next_after}
        after={view.comparisonAfter}
        onAfter={(comparisonAfter) => change({ comparisonAfter })}
        moreTitle={t('kelvo.market.groupsMore')}
        disabled={loading}
        t={t}
      />
      {view.comparison !== null && (
        <Button
          secondary
          title={t('kelvo.market.resetComparison')}
          disabled={loading}
          onPress={() => change(NO_COMPARISON)}
        />
      )}
      {view.comparison !== null &&
        view.collection === 'OFFERS' &&
        (['ID', 'PRICE_ASC', 'PRICE_DESC'] as const).map((sort) => (
          <Button
            key={sort}
            title={t(`kelvo.market.sort.${sort}`)}
            checked={sort === view.sort}
            disabled={loading}
            onPress={() => change({ sort })}
          />
        ))}
    </>
  );
}

export function PriceSummaryCard({
  summary,
  language,
  t,
}: {
  /**
   * All three prices are shown in the one currency of the summary's group. The offer count and the
   * seller count are separate figures, as one seller may have several offers.
   */
  summary: PriceSummary;
  language: AppLanguage;
  t: Translate;
}) {
  return (
    <Card title={presentationText(language, 'comparePrices')}>
      <Notice text={t('kelvo.market.priceBasis')} />
      {(['minimum', 'mean', 'maximum'] as const).map((name) => (
        <Value
          key={name}
          title={t(`kelvo.market.${name}`)}
          value={amount(summary[name], summary.group.currency_code)}
        />
      ))}
      <OrvaText style={kitStyles.muted}>
        {dotted(
          `${t('kelvo.market.offerCount')}: ${summary.count}`,
          `${t('kelvo.market.sellerCount')}: ${summary.seller_business_count}`,
        )}
      </OrvaText>
      <Notice text={t('kelvo.market.priceExclusions')} />
    </Card>
  );
}
