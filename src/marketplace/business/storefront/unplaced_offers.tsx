import { useEffect, useState } from 'react';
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
import { errorCode } from '../../ui_kit/format/error_code';
import { rows } from '../../ui_kit/format/reads';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { type Market, marketRecord } from './offer_records';
import { SellerStorefront, type StorefrontProps } from './seller_storefront';
import { PAGE_SIZE } from './store/storefront_state';
import { unplacedText } from './storefront_copy';

type Props = Omit<StorefrontProps, 'point' | 'draftMarket' | 'primaryActive'>;
type Search = { country_code?: string | null; city_id?: string | null; offset: number };
type MarketsPage = { markets: Market[]; hasMore: boolean; error?: string };

async function readMarkets(api: KelvoAPI, search: Search, grantedId?: string | null): Promise<MarketsPage> {
  try {
    const reply = grantedId ? [await api.market(grantedId)] : await api.markets({ ...search, limit: PAGE_SIZE });
    const markets = marketRecord.array().parse(rows(reply));
    if (markets.length > PAGE_SIZE || markets.some(({ country_code }) => country_code !== search.country_code)) {
      throw new Error('KELVO_CURRENT_BINDING_REQUIRED');
    }
    return {
      markets,
      hasMore: Array.isArray(reply) ? markets.length === PAGE_SIZE : fieldsOf(reply).has_more === true,
    };
  } catch (failure) {
    return { markets: [], hasMore: false, error: errorCode(failure) };
  }
}

function MarketChoice({ onChoose, ...page }: Props & { onChoose: (market: Market) => void }) {
  const { api, business, grantScope, scan, language, t } = page;
  const { country_code, city_id } = business;
  const grantedId = grantScope?.market_id;
  const scannedId = scan?.initial?.market_id;
  const [asked, setAsked] = useState({ offset: 0 });
  const [read, setRead] = useState<(MarketsPage & { asked: typeof asked }) | null>(null);
  useEffect(() => {
    let isCurrent = true;
    void readMarkets(api, { country_code, city_id, ...asked }, grantedId).then((found) => {
      if (!isCurrent) return;
      setRead({ ...found, asked });
      const scanned = found.markets.find(({ id }) => id === scannedId);
      if (scanned) onChoose(scanned);
    });
    return () => {
      isCurrent = false;
    };
  }, [api, country_code, city_id, asked, grantedId, scannedId, onChoose]);

  const shown = read?.asked === asked ? read : null;
  const turn = (by: number) => setAsked({ offset: Math.max(0, asked.offset + by) });
  return (
    <>
      {!shown && <Notice text={t('kelvo.loading')} />}
      {shown?.error ? (
        <>
          <Failure error={shown.error} language={language} t={t} onRead={() => turn(0)} />
          <AutomaticRead onRead={() => turn(0)} />
        </>
      ) : (
        shown?.markets.length === 0 && <Notice text={t('kelvo.empty')} />
      )}
      {shown?.markets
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
        disabled={!shown || asked.offset === 0}
        onPress={() => turn(-PAGE_SIZE)}
      />
      {shown?.hasMore && <Button title={t('kelvo.more')} secondary onPress={() => turn(PAGE_SIZE)} />}
    </>
  );
}

function MarketDrafts({ market, ...page }: Props & { market: Market }) {
  const { language } = page;
  const [isOpened, setOpened] = useState(false);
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
