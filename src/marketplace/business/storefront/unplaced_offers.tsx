/*
 * Lets a business pick a market where it has no place and keep its offers there as drafts.
 * UnplacedOffers keys the view by actor, business and grant, Unplaced holds the picked market,
 * MarketChoice reads pages of markets and hands one up, and MarketDrafts then opens the storefront
 * on it without a point. The pick is component state, so a new key drops it and the choice starts
 * again.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { venueName } from '../../discovery/places/commerce_search';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { rows } from '../../ui_kit/format/reads';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { type Market, marketRecord } from './offer_records';
import { SellerStorefront, type StorefrontProps } from './seller_storefront';
import { PAGE_SIZE } from './store/storefront_state';
import { unplacedText } from './storefront_copy';

type Props = Omit<StorefrontProps, 'point' | 'draftMarket' | 'primaryActive'>;
type Search = { country_code?: string | null; city_id?: string | null; offset: number };

async function readMarkets(api: KelvoAPI, search: Search, grantedId?: string | null) {
  // A grant that names a market leaves no choice: that one market is read and the offset has no
  // effect.
  const reply = grantedId ? [await api.market(grantedId)] : await api.markets({ ...search, limit: PAGE_SIZE });
  const markets = marketRecord.array().parse(rows(reply));
  // The reply must fit the request as a whole. One market from another country, or one row above
  // PAGE_SIZE, fails the read instead of being filtered out, so the user sees an error and not a
  // partial list. A granted market is held to the same country rule.
  if (markets.length > PAGE_SIZE || markets.some(({ country_code }) => country_code !== search.country_code)) {
    throw new Error('KELVO_CURRENT_BINDING_REQUIRED');
  }
  // A bare array carries no has_more, so a full page is taken to mean that more follow. If the
  // last page is exactly full, the next one comes back empty and shows the empty notice.
  return {
    markets,
    hasMore: Array.isArray(reply) ? markets.length === PAGE_SIZE : fieldsOf(reply).has_more === true,
  };
}

function MarketChoice({ onChoose, ...page }: Props & { onChoose: (market: Market) => void }) {
  const { api, business, grantScope, enabled, scan, language, t } = page;
  const { country_code, city_id } = business;
  const grantedId = grantScope?.market_id;
  const [offset, setOffset] = useState(0);
  const { value, error, loading, reader } = useViewRead({
    key: JSON.stringify([country_code, city_id, offset, grantedId]),
    enabled,
    read: () => readMarkets(api, { country_code, city_id, offset }, grantedId),
  });
  // Only the page in view is searched, so a scanned market on a later page is picked once the user
  // has paged to it.
  const scanned = value?.markets.find(({ id }) => id === scan?.initial?.market_id);
  // The event reads the latest onChoose, which keeps the callback out of the effect's
  // dependencies: a new callback from the parent does not pick the market again.
  const choose = useEffectEvent(onChoose);
  useEffect(() => {
    if (scanned) choose(scanned);
  }, [scanned]);

  return (
    <>
      {loading && <Notice text={t('kelvo.loading')} />}
      {error !== null ? (
        <>
          <Failure error={error} language={language} t={t} onRead={reader.retry} />
          <AutomaticRead onRead={reader.refresh} />
        </>
      ) : (
        value?.markets.length === 0 && <Notice text={t('kelvo.empty')} />
      )}
      {value?.markets
        .filter(({ venue_facts }) => (venue_facts?.kind ?? 'MARKET') === 'MARKET')
        .map((market) => (
          <Button
            key={market.id}
            title={venueName(market, language)}
            userText
            secondary
            onPress={() => onChoose(market)}
          />
        ))}
      <Button
        title={t('kelvo.previous')}
        secondary
        disabled={loading || offset === 0}
        onPress={() => setOffset(Math.max(0, offset - PAGE_SIZE))}
      />
      {value?.hasMore && <Button title={t('kelvo.more')} secondary onPress={() => setOffset(offset + PAGE_SIZE)} />}
    </>
  );
}

function MarketDrafts({ market, ...page }: Props & { market: Market }) {
  const { language } = page;
  const [isOpened, setOpened] = useState(false);
  // With the business look on, a summary of the market comes first. SellerStorefront is mounted
  // meanwhile, but with primaryActive false, so the button that opens the catalogue holds the
  // primary action. Opening only flips the flag; the storefront keeps its position in the tree and
  // with it its state.
  const isAnnounced = useBusinessVisual() !== null && !isOpened;
  return (
    <>
      {isAnnounced && (
        <>
          <View style={[businessStyles.choice, styles.market]}>
            <OrvaIcon name="store" />
            <OrvaText style={[businessStyles.choiceText, businessStyles.filling]}>
              {venueName(market, language)}
            </OrvaText>
            <OrvaIcon name="check" size={20} />
          </View>
          <OrvaText role="heading" style={[businessStyles.heading, styles.heading]}>
            {unplacedText(language, 'withoutPlace')}
          </OrvaText>
        </>
      )}
      <SellerStorefront {...page} point={null} draftMarket={market} primaryActive={!isAnnounced} />
      {isAnnounced && (
        <BusinessPrimaryAction intent={JSON.stringify([market.id, 'open-catalogue'])}>
          <Button title={unplacedText(language, 'openCatalogue')} onPress={() => setOpened(true)} />
        </BusinessPrimaryAction>
      )}
    </>
  );
}

function Unplaced(page: Props) {
  const [market, setMarket] = useState<Market | null>(null);
  return (
    <>
      <BusinessForm title={page.t('kelvo.unplaced.title')}>
        <BusinessAdvanced>
          <Notice text={page.t('kelvo.unplaced.help')} />
        </BusinessAdvanced>
        {!market && <MarketChoice {...page} onChoose={setMarket} />}
      </BusinessForm>
      {market && <MarketDrafts {...page} market={market} />}
    </>
  );
}

/** Private drafts for a market at which the business has no place yet. */
export function UnplacedOffers(page: Props) {
  return <Unplaced key={JSON.stringify([page.actor, page.business.id, page.grantScope])} {...page} />;
}

const styles = StyleSheet.create({
  market: { padding: 14, borderColor: orvaColors.accent, backgroundColor: orvaColors.soft },
  heading: { marginVertical: 10 },
});
