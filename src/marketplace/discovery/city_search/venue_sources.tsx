import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { shoppingUnit } from '../../ui_kit/format/amounts';
import { businessDate } from '../../ui_kit/format/business_dates';
import { amount } from '../../ui_kit/format/reads';
import { SourceThumbnail } from '../photos/source_thumbnail';
import type { BrowsingProps } from '../reads/commerce_changes';
import { groupedBy } from '../shopping/grouped';
import { sourceName } from '../sources/public_offer';
import type { SourceType } from '../sources/source_binding';
import type { DiscoveredSource, DiscoveredVenue } from './discovered_venue';

type Shown = Pick<BrowsingProps, 'api' | 'language' | 't'> & { scopeKey: string; disabled: boolean };

function SourceCard({
  source,
  kind,
  onPress,
  api,
  scopeKey,
  disabled,
  language,
  t,
}: Shown & { source: DiscoveredSource; kind: SourceType; onPress: () => void }) {
  const isRequest = kind === 'FIND_FOR_ME';
  const isUsable = isRequest || (kind === 'REGISTERED_SELLER' ? source.orderable : source.usable_source) === true;
  const price = amount(source.unit_price ?? source.observed_price, source.currency_code);
  return (
    <Card title={sourceName(source, language, t)}>
      <Notice text={t(`kelvo.source.${kind}`)} />
      {!isRequest && (
        <>
          <SourceThumbnail api={api} source={source} kind={kind} scopeKey={scopeKey} enabled held={disabled} t={t} />
          <Value title={t('kelvo.price')} value={`${price} / ${shoppingUnit(source.unit, language)}`} />
        </>
      )}
      {Boolean(source.seller_name) && <Value title={t('kelvo.seller')} value={source.seller_name} />}
      {Boolean(source.observer_name) && <Value title={t('kelvo.map.observer')} value={source.observer_name} />}
      <Notice text={t(isUsable ? 'kelvo.map.sourceCurrent' : 'kelvo.map.sourceStale')} />
      {Boolean(source.observed_at) && (
        <Value title={t('kelvo.map.observedAt')} value={businessDate(source.observed_at, language)} />
      )}
      {kind === 'ZEMRA_OBSERVED' && <Notice text={t('kelvo.map.observationHonesty')} />}
      {isRequest && <Notice text={t('kelvo.map.findHonesty')} />}
      <Blockers values={source.blockers} t={t} />
      <Button title={t('kelvo.details')} disabled={disabled || !isUsable} onPress={onPress} />
    </Card>
  );
}

/** What one venue has on sale: its sellers' offers by trading point, then the finds, then what can be asked for. */
export function VenueSources({
  venue,
  onSource,
  onStorefront,
  ...shown
}: Shown & {
  venue: DiscoveredVenue;
  onSource: (source: DiscoveredSource, kind: SourceType) => void;
  onStorefront?: (source: DiscoveredSource) => void;
}) {
  const { registered, observations, find_for_me, catalogue_preview_partial: isPartial } = venue;
  const { disabled, t } = shown;
  const cards = (sources: DiscoveredSource[], kind: SourceType) =>
    sources.map((source) => (
      <SourceCard
        key={kind === 'FIND_FOR_ME' ? source.product_id : source.id}
        {...shown}
        source={source}
        kind={kind}
        onPress={() => onSource(source, kind)}
      />
    ));
  const isEmpty = registered.length + observations.length + find_for_me.length === 0;
  return (
    <>
      {groupedBy(registered, (offer) => `${offer.business_id}:${offer.trading_point_id}`).map((offers) => {
        const [first] = offers;
        return (
          <Card key={first.id} title={first.seller_name || t('kelvo.seller')}>
            <Value title={t('kelvo.point')} value={first.point_label} />
            {onStorefront && Boolean(first.business_id && first.trading_point_id) && (
              <Button
                secondary
                title={t('kelvo.scope.openStorefront')}
                disabled={disabled}
                onPress={() => onStorefront(first)}
              />
            )}
            {cards(offers, 'REGISTERED_SELLER')}
          </Card>
        );
      })}
      {cards(observations, 'ZEMRA_OBSERVED')}
      {cards(find_for_me, 'FIND_FOR_ME')}
      {isPartial === true && <Notice text={t('kelvo.scope.partial')} />}
      {isEmpty && !disabled && !isPartial && <Notice text={t('kelvo.empty')} />}
    </>
  );
}
