import type { FastifyInstance, FastifyRequest } from 'fastify';
import { isVerified } from '../accounts/capabilities';
import { type Person, requiredPerson } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { exactMoney } from '../rides/fares';
import { townIn } from '../town/countries';
import type { World } from '../world';
import { addBonus, type BonusEntry, walletOf } from './bonus';
import { heldBonus, usableBonus } from './settlement';

const GUEST_BENEFITS = ['SignIn', 'Verified', 'Referral', 'Campaign', 'Utility', 'NoFullFare'];

/** Only the verified have a Bonus wallet. */
export function walletOwnerOf(world: World, request: FastifyRequest): Person {
  const person = passengerOf(world, request);
  if (!isVerified(person)) throw new Refusal(403, { code: 'verification_required' });
  return person;
}

const labelOf = ({ kind }: BonusEntry) => kind.replaceAll('_', ' ').replace(/^./, (first) => first.toUpperCase());

const historyItem = (entry: BonusEntry) => ({
  id: entry.id,
  ride_id: entry.rideId,
  status: entry.status,
  operation_type: entry.kind,
  display_label: labelOf(entry),
  amount: exactMoney(entry.hundredths),
  created_at: entry.createdAt,
  ledger_journal_id: entry.journalId,
});

const notification = (entry: BonusEntry) => ({
  id: entry.id,
  title: labelOf(entry),
  event_type: entry.kind,
  amount_bonus: exactMoney(entry.hundredths),
  body: entry.hundredths < 0 ? 'Bonus was used from your wallet.' : 'Bonus was added to your wallet.',
  created_at: entry.createdAt,
  read_at: entry.readAt,
});

export function registerBonus(app: FastifyInstance, world: World): void {
  const entriesOf = (request: FastifyRequest) => walletOf(world, walletOwnerOf(world, request)).entries;

  app.get('/api/passenger/bonus/benefits-public', async () => ({
    message_keys: GUEST_BENEFITS.map((name) => `bonus.guestBenefit${name}`),
  }));

  app.get('/api/passenger/bonus/wallet', async (request) => {
    const person = walletOwnerOf(world, request);
    const { hundredths, entries } = walletOf(world, person);
    const hold = heldBonus(world, person);
    return {
      wallet: {
        balance: exactMoney(hundredths),
        usable_bonus_amount: exactMoney(usableBonus(world, person)),
        locked_held_amount: exactMoney(hold.hundredths),
      },
      local_valuation: {
        local_currency_per_bonus: '1.00',
        currency_code: townIn(person.countryCode)?.currency.code ?? null,
        status: 'CALCULABLE',
      },
      latest_history_items: entries.map(historyItem),
      active_ride_hold: {
        exists: hold.rideId !== null,
        status: hold.rideId && 'held',
        held_amount: exactMoney(hold.hundredths),
        ride_id: hold.rideId,
      },
    };
  });

  app.get<{ Querystring: { limit?: string } }>('/api/passenger/bonus/notifications', async (request) => {
    const entries = entriesOf(request);
    return {
      items: entries.slice(0, Number(request.query.limit) || 20).map(notification),
      unread_count: entries.filter(({ readAt }) => !readAt).length,
      durable_read_state: true,
    };
  });

  app.post<{ Params: { id: string } }>('/api/passenger/bonus/notifications/:id/read', async (request) => {
    const entry = entriesOf(request).find(({ id }) => id === request.params.id);
    if (!entry) throw new Refusal(404, 'notification_not_found');
    entry.readAt ??= world.clock.iso();
    return { item: notification(entry) };
  });

  app.post('/api/passenger/bonus/notifications/read-all', async (request) => {
    for (const entry of entriesOf(request)) entry.readAt ??= world.clock.iso();
    return { unread_count: 0 };
  });

  world.operations.add(
    'bonus',
    "Adds Bonus to a passenger's wallet",
    { phone: '+12695550100', amount: 10 },
    ({ phone, amount = 10 }) => {
      const person = requiredPerson(world, phone);
      addBonus(world, person, 'correction', Math.round(Number(amount) * 100));
      return { balance: exactMoney(walletOf(world, person).hundredths) };
    },
  );
}
