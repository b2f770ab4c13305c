/*
 * Shows the offer card in two gallery scenes, one per executor family, with a fixed sample offer.
 * The sample goes through the real schema, so a change there that rejects it breaks the scenes
 * too.
 */
import { useState } from 'react';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { clock } from '../../../platform/clock';
import { Frame } from '../../ui_kit/frame/frame';
import { nothing, scene } from '../../ui_kit/gallery_scene';
import { workOfferRecord } from './work_offer';
import { WorkOfferCard } from './work_offer_card';

/**
 * The amounts agree with each other: 9.50 for collection and 15.00 for delivery make the 24.50
 * earned.
 */
const DETAIL = {
  earnings: '24.50',
  currency: 'TJS',
  collection: '9.50',
  delivery: '15.00',
  venue_name: 'Бозори Сабз',
  point_labels: ['A-1', 'B-2'],
  line_count: 4,
  weight_kg: '6.5',
  goods_payment: { portions: [{ venue_name: 'Бозори Сабз', point_label: 'A-1', state: 'BUYER_REPORTED_SENT' }] },
  purchase_cash_required: '0.00',
};

function Offer({ family }: { family: string }) {
  const { t } = useLanguagePreference();
  // Parsed once per mount, so the arrival time stays put and the countdown runs on across renders.
  // The server times lie 245 s apart, so it starts at 4:05 whatever today's date is.
  const [offer] = useState(() =>
    workOfferRecord.parse({
      id: 'offer',
      generation: 1,
      state: 'OFFERED',
      actor_user_id: 'me',
      family,
      executor_family: family,
      is_current_generation: true,
      can_accept: true,
      can_decline: true,
      server_now: '2030-01-01T10:00:00Z',
      deadline: '2030-01-01T10:04:05Z',
      client_clock: { received_monotonic_ms: clock.monotonic(), round_trip_ms: 0 },
      executor_detail: { ...DETAIL, executor: family },
    }),
  );
  return (
    <Frame t={t} title={t('kelvo.work.inbox')}>
      <WorkOfferCard offer={offer} actor="me" t={t} onDecision={nothing} onRefresh={nothing} />
    </Frame>
  );
}

/**
 * The two differ in their buttons: COURIER can just accept, ZEMRA can also decline.
 */
export const scenes = {
  courier: scene(Offer, { family: 'COURIER' }, 'work'),
  shopper: scene(Offer, { family: 'ZEMRA' }, 'work'),
};
