import { useContext } from 'react';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { quoteDraftMatches } from '../../../ui_kit/format/bindings';
import { DueContext, Landmark } from '../../../ui_kit/frame/landmark';
import { BuyerAddressChoice } from '../../checkout/address_choice';
import { type CheckoutProfile, type DestinationEntry, selectedAddressCurrent } from '../../checkout/destination';
import { DestinationForm, isAccessPossible } from '../../checkout/destination_form';
import { QuoteSummary } from '../../checkout/quote_summary';
import { acceptQuoteBody, backToQuoted, isAcceptable, quoteBody } from '../order_decisions';
import type { FollowedOrder, RunWrite, ServiceQuote } from '../order_reads';

type Props = {
  api: Pick<KelvoAPI, 'quote' | 'acceptQuote'>;
  order: FollowedOrder;
  quotes: readonly ServiceQuote[];
  profile: CheckoutProfile | null | undefined;
  destination: DestinationEntry;
  setDestination: (change: (before: DestinationEntry) => DestinationEntry) => void;
  /** Where an address is saved, and a phone whose proof has run out is proved again. */
  onProfile: (section: 'contact' | 'addresses') => void;
  t: Translate;
  run: RunWrite;
};

export function DeliveryQuoteCard(props: Props) {
  const { api, order, quotes, profile, destination, setDestination, t, run } = props;
  const needsProof = order.data.och_protocol_revision === 2;
  const hasPhone = !needsProof || profile?.phone?.verified === true;
  const hasAddress = !needsProof || selectedAddressCurrent(profile, destination);
  const hasOffer = quotes.some((quote) => isAcceptable(quote) && quoteDraftMatches(destination, quote));
  const isDue = useContext(DueContext)('quote');
  return (
    <Card title={t('kelvo.deliveryQuote')}>
      <BuyerAddressChoice
        goods={order.data.lines}
        profile={profile}
        value={destination}
        set={(entry) => setDestination(() => entry)}
        t={t}
        onAdd={() => props.onProfile('addresses')}
        isSettled={hasAddress}
      />
      <DestinationForm lockedAddress value={destination} set={setDestination} t={t} />
      <Button
        secondary={!isDue || hasOffer}
        title={t('kelvo.requestQuote')}
        disabled={hasPhone && !(hasAddress && isAccessPossible(destination))}
        onPress={() =>
          hasPhone ? run(() => api.quote(order.id, quoteBody(order, quotes, destination))) : props.onProfile('contact')
        }
      />
      {quotes.map((quote) => (
        <Landmark key={quote.id} place={`quote:${quote.id}`}>
          <Quote {...props} quote={quote} />
        </Landmark>
      ))}
    </Card>
  );
}

function Quote({ api, order, quote, destination, setDestination, t, run }: Props & { quote: ServiceQuote }) {
  const quoted = quote.data.truth?.destination;
  const matches = quoteDraftMatches(destination, quote);
  const isOnOffer = matches && isAcceptable(quote);
  const isDue = useContext(DueContext)('quote');
  return (
    <Card title={t('kelvo.deliveryQuote')}>
      <QuoteSummary quote={quote.data} t={t} />
      <Value title={t('kelvo.address')} value={quoted?.address} />
      {Number(quoted?.floor) > 0 && <Value title={t('kelvo.floor')} value={quoted?.floor} />}
      {quoted && !matches && (
        <Button
          secondary
          title={t('kelvo.useQuotedDestination')}
          onPress={() => setDestination((form) => backToQuoted(form, quoted))}
        />
      )}
      <Button
        secondary={!isDue || !isOnOffer}
        title={t('kelvo.acceptQuote')}
        disabled={!isOnOffer}
        onPress={() => run(() => api.acceptQuote(order.id, acceptQuoteBody(order, quote)))}
      />
    </Card>
  );
}
