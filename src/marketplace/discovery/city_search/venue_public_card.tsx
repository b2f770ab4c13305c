import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { catalogueText, type Translate } from '../../ui_kit/copy/language_from_t';
import { dotted } from '../../ui_kit/format/dotted';
import { shoppingLabel } from '../../ui_kit/format/labels';
import { codeText } from '../../ui_kit/format/status_text';
import { venueName } from '../places/commerce_search';
import { PlacePlaceholder } from '../shopping/place_placeholder';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { DiscoveredVenue } from './discovered_venue';
import { buyerMapText } from './discovery_copy';

type Shown = { venue: DiscoveredVenue; language: AppLanguage; t: Translate };

const measured = (figure: number | null | undefined, unit: string) =>
  typeof figure === 'number' ? `${figure} ${unit}` : null;

function VenueDetails({ venue, language, t }: Shown) {
  const hours = (days: DiscoveredVenue['operating_hours']) =>
    dotted(...days.map(({ day, opens, closes }) => `${t(`kelvo.map.day.${day}`)} ${opens}–${closes}`));
  const unknown = t('kelvo.map.estimateUnknown');
  const methods = [...new Set(venue.payment_methods.map(({ method }) => method))];
  const takesCash = venue.cash_at_handoff?.state === 'SUPPORTED_SUBJECT_TO_ELIGIBLE_COURIER_AND_EXACT_ORDER';
  const count = venue.current_orderable_result_count;
  return (
    <>
      {Boolean(venue.brand) && <Value title={t('kelvo.map.brand')} value={venue.brand} />}
      <Value title={t('kelvo.map.hours')} value={hours(venue.operating_hours)} />
      <Value title={t('kelvo.map.fulfillmentHours')} value={hours(venue.fulfillment_hours)} />
      {venue.availability?.closing_soon === true && <Notice text={t('kelvo.map.closingSoon')} />}
      {venue.partner_approved === true && <Notice text={t('kelvo.map.filter.APPROVED_PARTNER')} />}
      <Value title={t('kelvo.map.distance')} value={measured(venue.distance_km, t('kelvo.map.km')) ?? unknown} />
      <Value
        title={t('kelvo.map.roadEstimate')}
        value={measured(venue.delivery_estimate?.road_minutes, t('kelvo.map.minutes')) ?? unknown}
      />
      <Notice text={t('kelvo.map.preparationUnknown')} />
      {methods.length > 0 && (
        <OrvaText style={kitStyles.text}>
          {dotted(...methods.map((method) => catalogueText(t, `kelvo.map.filter.${method}`)))}
        </OrvaText>
      )}
      {methods.includes('EXTERNAL_POS_AT_VENUE') && <Notice text={t('kelvo.map.posInformation')} />}
      <Notice text={t(takesCash ? 'kelvo.map.cashQualified' : 'kelvo.map.cashUnknown')} />
      {typeof count === 'number' && <Value title={buyerMapText(language, 'shopCount')} value={count} />}
      <Notice text={t('kelvo.map.boundedResults')} />
    </>
  );
}

export function VenuePublicCard({
  children,
  onFocus,
  ...shown
}: Shown & { children?: ReactNode; onFocus?: () => void }) {
  const { venue, language, t } = shown;
  const [expanded, setExpanded] = useState(false);
  const name = shoppingLabel(venueName(venue, language), language, null, 'market');
  const distance = measured(venue.distance_km, t('kelvo.map.km'));
  const state = venue.availability?.state;
  const toggle = buyerMapText(language, expanded ? 'hideDetails' : 'details');
  return (
    <Card>
      <View style={shoppingStyles.touchRow}>
        <View style={styles.tile}>
          <PlacePlaceholder language={language} />
        </View>
        <View style={shoppingStyles.fill}>
          <OrvaText role="heading" style={shoppingStyles.name}>
            {name}
          </OrvaText>
          <OrvaText style={kitStyles.muted}>
            {codeText(t, 'kelvo.map.filter.', venue.venue_kind, 'kelvo.map.venue')}
          </OrvaText>
          <OrvaText numberOfLines={2} style={kitStyles.muted}>
            {shoppingLabel(venue.address, language)}
          </OrvaText>
          {distance !== null && <OrvaText style={kitStyles.muted}>{distance}</OrvaText>}
        </View>
      </View>
      <Notice text={t(`kelvo.map.open.${state === 'OPEN' || state === 'CLOSED' ? state : 'UNKNOWN'}`)} />
      <Blockers values={[...(venue.availability?.blockers ?? []), ...(venue.serviceability?.blockers ?? [])]} t={t} />
      {children}
      <Pressable
        role="button"
        aria-label={dotted(toggle, name)}
        aria-expanded={expanded}
        onPress={() => setExpanded(!expanded)}
        style={shoppingStyles.touchRow}
      >
        <OrvaText style={[shoppingStyles.name, shoppingStyles.fill]}>{toggle}</OrvaText>
        <OrvaIcon name="chevron-down" size={18} style={expanded && styles.turned} />
      </Pressable>
      {expanded && <VenueDetails {...shown} />}
      {expanded && onFocus && <Button secondary title={t('kelvo.map.focus')} onPress={onFocus} />}
    </Card>
  );
}

const styles = StyleSheet.create({
  tile: { width: 74, height: 76, overflow: 'hidden', borderRadius: 12 },
  turned: { transform: [{ rotate: '180deg' }] },
});
