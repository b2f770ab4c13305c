/*
 * Shows the lines of a basket under the places where they are found, and within a place under
 * their seller or other source. The basket's validation gives the limit, the blockers and the
 * groups of line ids, while the lines themselves come from the basket's data. Each group picks its
 * lines by id, `groupedBy` splits them by source key, and every part becomes a card in which the
 * caller's `renderLine` draws the lines. Without groups the lines follow one another plainly.
 */
import type { ReactNode } from 'react';
import { Fragment } from 'react';
import type { Fields } from '../../../toolkit/lenient_values';
import { fieldsOf, isRecord, listOf, textOf } from '../../../toolkit/lenient_values';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { languageFromT, type Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { codeText } from '../../ui_kit/format/status_text';
import { venueName } from '../places/commerce_search';
import { groupedBy } from '../shopping/grouped';

type Line = { id: string; snapshot: Fields };
type Basket<Row> = { data: { lines: readonly Row[] }; validation?: unknown };

/**
 * A line without a type counts as one of a registered seller. The label and the grouping key both
 * rest on this default, so they agree.
 */
const typeOfLine = ({ snapshot }: Line) => textOf(snapshot.source_type) || 'REGISTERED_SELLER';
const sourceText = (line: Line, t: Translate) => codeText(t, 'kelvo.source.', typeOfLine(line), 'kelvo.seller');

/**
 * A registered seller is told apart by business and point, so two points of one business give two
 * cards. Other sources go by observer, then by observation, and at last by the line's own id,
 * which leaves such a line alone on its card. JSON keeps the parts apart, where plain joining
 * would make 'ab' + 'c' equal to 'a' + 'bc'.
 */
function sellerSourceKey(line: Line): string {
  const { business_id, trading_point_id, observer_id, observation_id } = line.snapshot;
  const type = typeOfLine(line);
  return JSON.stringify(
    type === 'REGISTERED_SELLER'
      ? [type, business_id, trading_point_id]
      : [type, observer_id || observation_id || line.id],
  );
}

function VenueLimit({ limit, t }: { limit: Fields; t: Translate }) {
  // With 2 used of 5, `{used}` becomes 2 and `{limit}` becomes 5. `replace` with a string changes
  // only the first match, so a translation may name each once.
  const used = t('kelvo.map.locations')
    .replace('{used}', String(limit.used_venues))
    .replace('{limit}', String(limit.effective_limit));
  return (
    <Card title={t('kelvo.map.venueLimit')}>
      <Notice text={used} />
      <Notice text={t('kelvo.map.recipientSeparate')} />
      <Notice text={t('kelvo.map.limitNotFeasibility')} />
      {limit.review_required === true && <Notice text={t('kelvo.map.limitReview')} />}
      {limit.support_review_available === true && <Notice text={t('kelvo.map.limitSupport')} />}
    </Card>
  );
}

/**
 * Generic so that `renderLine` gets the caller's own type of line; only the id and the snapshot
 * are read here.
 */
export function BasketVenueGroups<Row extends Line>({
  basket,
  t,
  renderLine,
}: {
  basket: Basket<Row> | null | undefined;
  t: Translate;
  renderLine: (line: Row) => ReactNode;
}) {
  if (!basket) return null;
  const language = languageFromT(t);
  const { venue_limit, blockers, venue_groups } = fieldsOf(basket.validation);
  // As soon as there is one group, a line is drawn only through a group that names its id.
  const groups = listOf(venue_groups).map(fieldsOf);

  // A group is never empty, as its tuple type says, so the first line can lend the card its key,
  // title and point for all lines of the same source.
  const sellerBlock = (lines: [Row, ...Row[]]) => {
    const { seller_name, trading_point_id, point_label } = lines[0].snapshot;
    return (
      <Card key={lines[0].id} title={textOf(seller_name) || sourceText(lines[0], t)}>
        {Boolean(trading_point_id) && <Value title={t('kelvo.point')} value={point_label || trading_point_id} />}
        {lines.map((line) => (
          <Fragment key={line.id}>
            <Notice text={sourceText(line, t)} />
            {renderLine(line)}
          </Fragment>
        ))}
      </Card>
    );
  };

  return (
    <>
      {isRecord(venue_limit) && <VenueLimit limit={venue_limit} t={t} />}
      <Blockers values={listOf(blockers)} t={t} />
      {groups.map(({ venue_id, venue, line_ids }) => (
        <Card key={textOf(venue_id)} title={venueName(venue, language) || t('kelvo.map.shoppingLocation')}>
          <Value title={shoppingCopy(language, 'address')} value={fieldsOf(venue).address} />
          {groupedBy(
            basket.data.lines.filter(({ id }) => listOf(line_ids).includes(id)),
            sellerSourceKey,
          ).map(sellerBlock)}
        </Card>
      ))}
      {groups.length === 0 && basket.data.lines.map((line) => <Fragment key={line.id}>{renderLine(line)}</Fragment>)}
    </>
  );
}
