import type { FastifyInstance } from 'fastify';
import { isVerified } from '../accounts/capabilities';
import { type Person, requiredPerson } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { townIn } from '../town/countries';
import type { World } from '../world';

type HistoryItem = { id: string; kind: string; amount_bonus: string; created_at: string };
type Wallet = { balance: number; history: HistoryItem[] };

const WELCOME_BONUS = 50;
const GUEST_BENEFITS = ['SignIn', 'Verified', 'Referral', 'Campaign', 'Utility', 'NoFullFare'];
const create = () => new Map<string, Wallet>();

/** What the company owes a passenger in Bonus; the verified start with the welcome gift. */
export function walletOf(world: World, person: Person): Wallet {
  const wallets = world.part(create);
  const wallet = wallets.get(person.id) ?? { balance: 0, history: [] };
  if (!wallets.has(person.id) && isVerified(person)) add(world, wallet, 'welcome', WELCOME_BONUS);
  wallets.set(person.id, wallet);
  return wallet;
}

function add(world: World, wallet: Wallet, kind: string, amount: number): void {
  wallet.balance += amount;
  wallet.history.unshift({
    id: world.random.uuid(),
    kind,
    amount_bonus: amount.toFixed(2),
    created_at: world.clock.iso(),
  });
}

export function registerBonus(app: FastifyInstance, world: World): void {
  app.get('/api/passenger/bonus/benefits-public', async () => ({
    message_keys: GUEST_BENEFITS.map((name) => `bonus.guestBenefit${name}`),
  }));

  app.get('/api/passenger/bonus/wallet', async (request) => {
    const person = passengerOf(world, request);
    const { balance, history } = walletOf(world, person);
    return {
      wallet: {
        balance: balance.toFixed(2),
        usable_bonus_amount: isVerified(person) ? balance.toFixed(2) : '0.00',
        locked_held_amount: '0.00',
      },
      local_valuation: {
        local_currency_per_bonus: '1.00',
        currency_code: townIn(person.countryCode)?.currency.code ?? null,
        status: 'CALCULABLE',
      },
      latest_history_items: history,
      active_ride_hold: { exists: false, status: null, held_amount: '0.00', ride_id: null },
    };
  });

  world.operations.add(
    'bonus',
    "Adds Bonus to a passenger's wallet",
    { phone: '+12695550100', amount: 10 },
    ({ phone, amount = 10 }) => {
      const person = requiredPerson(world, phone);
      const wallet = walletOf(world, person);
      add(world, wallet, 'grant', Number(amount));
      return wallet;
    },
  );
}
