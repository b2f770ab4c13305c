/*
 * Supplies fixed states for drawing the programme card and the driver search cards without a
 * server. The programme scenes lay small overrides over one settled order, so each names only what
 * differs from it.
 */
import { ScrollView } from 'react-native';
import type { PilotAdmissionPreview } from '../records';
import { PassengerDriverSearchCard } from './driver_search_card';
import { PassengerDriverSearchWindowCard } from './driver_search_window_card';
import type { PilotOrderState } from './pilot_order';
import { PilotOrderCard } from './pilot_order_card';

/**
 * The amounts obey the rules for a real preview: 142505 + 981995 = 1124500, and 20000 held covers
 * the expected 14250.5.
 */
const preview: PilotAdmissionPreview = {
  membership_id: 1,
  session_id: 'session',
  route_revision: 1,
  route_hash: 'a'.repeat(64),
  vehicle_class: 'ECONOMY',
  payment_method: 'cash',
  confirmation_hash: 'b'.repeat(64),
  currency: 'UZS',
  quote_fiat: '1124500.0000',
  expected_bonus: '14250.5000',
  expected_bonus_fiat: '142505.0000',
  held_bonus: '20000.0000',
  orva_remainder: '981995.0000',
  passenger_fiat: '0.0000',
  admission_ready: true,
};
/**
 * The long Cyrillic name makes the label wrap beside its glyph.
 */
const members = [
  { id: 1, program_name: 'Three Rivers Hospital' },
  { id: 2, program_name: 'Программа поддержки сотрудников городской клинической больницы № 4' },
];
export const settledPilotOrder: PilotOrderState = {
  members,
  selected: 1,
  preview,
  choosing: false,
  error: false,
  ready: true,
  select: () => undefined,
  refresh: () => undefined,
};

/**
 * The key is the override's JSON, so two states in one scene must differ in their plain data;
 * functions do not count.
 */
const PilotCards = ({ states, disabled = false }: { states: Partial<PilotOrderState>[]; disabled?: boolean }) => (
  <ScrollView contentContainerStyle={{ gap: 12, padding: 14 }}>
    {states.map((state) => (
      <PilotOrderCard key={JSON.stringify(state)} state={{ ...settledPilotOrder, ...state }} disabled={disabled} />
    ))}
  </ScrollView>
);

/**
 * Read once when the module loads. The deadline lies 245 seconds later, inside the window of 300.
 */
const serverNow = new Date().toISOString();
const searching = {
  id: 'ride',
  version: '7',
  ride_type: 'economy',
  dispatch_continuation: {
    available: false,
    rechoice_required: false,
    reason: 'SEARCH_IN_PROGRESS',
    ride_id: 'ride',
    expected_version: 7,
    vehicle_class: 'ECONOMY',
    search_window: {
      window_id: 'window',
      server_now: serverNow,
      deadline_at: new Date(Date.parse(serverNow) + 245_000).toISOString(),
      window_seconds: 300,
      vehicle_class: 'ECONOMY',
    },
  },
};

const listed = { selected: null, preview: null, choosing: true };

export const scenes = {
  pilot_settled: () => <PilotCards states={[{}]} />,
  // Three waits in order: for the list, for a pick from it, and for the preview of the chosen
  // programme.
  pilot_waiting: () => <PilotCards states={[{ ...listed, members: [] }, listed, { preview: null }]} />,
  pilot_failed: () => (
    <PilotCards
      states={[
        { ...listed, members: [], error: true },
        { preview: null, error: true },
      ]}
    />
  ),
  pilot_blocked: () => <PilotCards states={[{ preview: { ...preview, admission_ready: false } }]} />,
  pilot_creating: () => <PilotCards states={[{}]} disabled />,
  driver_search: () => <PassengerDriverSearchWindowCard ride={searching} />,
  driver_search_over: () => <PassengerDriverSearchCard rideTypeText="Premium" remainingTimeText="0:00" />,
};
