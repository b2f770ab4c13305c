/*
 * Shows whose storefront this is and which place it belongs to, with courier picking and the
 * subscription added for a point that isn't assisted. The place comes from the page and the
 * subscription from the store, while the seller's name and the refresh version are passed in by
 * the parent. The nested collapsible groups share scopeKey as their identity, so they are all tied
 * to the same scope.
 */
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { executorOfferText } from '../../../ui_kit/copy/executor_offer_text';
import { businessDate } from '../../../ui_kit/format/business_dates';
import { dotted } from '../../../ui_kit/format/dotted';
import { amount } from '../../../ui_kit/format/reads';
import { statusText } from '../../../ui_kit/format/status_text';
import { BusinessDetails } from '../../../ui_kit/looks/business/business_groups';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import type { Subscription } from '../offer_records';
import { isHeld } from '../store/storefront_state';
import { CourierPickingPermission } from './courier_picking_permission';
import { useStorefront, useStorefrontState } from './storefront_context';

/**
 * The period's data can be absent, so every read from it is optional and a missing part reaches
 * Value as an empty value instead of throwing.
 */
function Period({ period: { period_start, period_end, data } }: { period: NonNullable<Subscription['period']> }) {
  const { language, t } = useStorefront();
  const tier = data?.tier;
  // A null, undefined or empty date is passed through unformatted, so businessDate is called only
  // with a real string.
  const date = (value: string | null | undefined) => value && businessDate(value, language);
  // A tier with minimum 1 and maximum 10 reads "1–10". One without a maximum, starting at 11,
  // reads "11–+".
  return (
    <>
      <Value title={t('kelvo.store.periodStart')} value={date(period_start)} />
      <Value title={t('kelvo.store.periodEnd')} value={date(period_end)} />
      <Value title={t('kelvo.store.priceFrozen')} value={amount(data?.amount, data?.currency)} />
      <Value title={t('kelvo.store.tier')} value={tier && `${tier.minimum}–${tier.maximum ?? '+'}`} />
      <Value title={t('kelvo.store.paidThrough')} value={date(data?.paid_through)} />
      <Value title={t('kelvo.store.grace')} value={date(data?.grace_end)} />
    </>
  );
}

function SubscriptionSection() {
  const { scopeKey, t } = useStorefront();
  const subscription = useStorefrontState((state) => state.subscription);
  const title = t('kelvo.store.subscription');
  // Stays undefined until the subscription is there. The summary is then empty too, and the card
  // shows the loading notice in place of the figures.
  const count = subscription?.current_published_card_count;
  const summary = subscription && dotted(statusText(subscription.state, t), amount(count));
  return (
    <BusinessDetails title={title} summary={summary} identity={scopeKey}>
      <Card title={title}>
        <Notice text={t('kelvo.store.subscriptionRule')} />
        {subscription ? (
          <>
            <Status value={subscription.state} t={t} />
            <Value title={t('kelvo.store.cardCount')} value={count} />
            <Blockers values={subscription.blockers} t={t} />
            {subscription.period && <Period period={subscription.period} />}
          </>
        ) : (
          <Notice text={t('kelvo.loading')} />
        )}
        <Notice text={t('kelvo.store.syntheticSubscription')} />
      </Card>
    </BusinessDetails>
  );
}

/**
 * refreshVersion isn't used here; it is only handed on to CourierPickingPermission.
 */
export function StorefrontCard({
  sellerName,
  refreshVersion,
}: {
  sellerName?: string | null;
  refreshVersion?: number;
}) {
  const { page, scopeKey, placeLabel, language, t } = useStorefront();
  const held = useStorefrontState(isHeld);
  // A place without a pointId is labelled as a venue. Both a pointId and a place that isn't
  // assisted are needed for courier picking and for the subscription, so an assisted place shows
  // the financing notice but neither of those.
  const { businessId, pointId, assisted } = page.place;
  const title = t('kelvo.store.title');
  return (
    <BusinessAdvanced>
      <BusinessDetails title={title} summary={placeLabel} identity={scopeKey}>
        {pointId && !assisted && (
          <BusinessDetails title={executorOfferText(language, 'courierCollect')} identity={scopeKey}>
            <CourierPickingPermission
              api={page.api}
              business={businessId}
              point={pointId}
              disabled={held}
              refreshVersion={refreshVersion}
              command={page.command}
              language={language}
              t={t}
            />
          </BusinessDetails>
        )}
        <Card title={title}>
          <Value title={t('kelvo.seller')} value={sellerName} userText />
          <Value title={t(pointId ? 'kelvo.point' : 'kelvo.map.venue')} value={placeLabel} userText />
          <Notice text={t('kelvo.store.ownership')} />
          {assisted && <Notice text={t('kelvo.partner.staffFinancing')} />}
        </Card>
        {pointId && !assisted && <SubscriptionSection />}
      </BusinessDetails>
    </BusinessAdvanced>
  );
}
