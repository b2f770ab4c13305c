import { isVerified } from '../accounts/capabilities';
import { type Person, people } from '../accounts/people';
import type { World } from '../world';

/** One movement of Bonus. `status` is the ledger's word: "posted", "held", "captured" or "released". */
export type BonusEntry = {
  id: string;
  journalId: string;
  kind: string;
  status: string;
  hundredths: number;
  rideId: string | null;
  createdAt: string;
  /** When its notification was read. */
  readAt: string | null;
};

/** The entries stand newest first. */
type Wallet = { hundredths: number; entries: BonusEntry[] };

/** The gift that registration promises, in whole Bonus, up to each place among the verified. */
const WELCOME_GIFTS = [
  { lastPlace: 100, bonus: 500 },
  { lastPlace: 200, bonus: 250 },
] as const;
const LATER_WELCOME_GIFT = 100;

const create = () => ({ wallets: new Map<string, Wallet>(), welcomed: [] as string[] });

const welcomeGift = (place: number): number =>
  WELCOME_GIFTS.find(({ lastPlace }) => place <= lastPlace)?.bonus ?? LATER_WELCOME_GIFT;

function heldWallet(world: World, person: Person): Wallet {
  const { wallets } = world.part(create);
  const wallet = wallets.get(person.id) ?? { hundredths: 0, entries: [] };
  wallets.set(person.id, wallet);
  return wallet;
}

function book(world: World, wallet: Wallet, entry: Pick<BonusEntry, 'kind' | 'hundredths' | 'rideId'>): void {
  const { random, clock } = world;
  const status = entry.rideId && entry.hundredths < 0 ? 'captured' : 'posted';
  wallet.hundredths += entry.hundredths;
  wallet.entries.unshift({
    ...entry,
    id: random.uuid(),
    journalId: random.uuid(),
    status,
    createdAt: clock.iso(),
    readAt: null,
  });
}

/** Gives the gift to the verified who have not had it, and names them. Nobody gets it twice. */
export function giveWelcomeGifts(world: World): Person[] {
  const { welcomed } = world.part(create);
  const waiting = people(world)
    .all()
    .filter((person) => isVerified(person) && !welcomed.includes(person.id));
  for (const person of waiting) {
    const hundredths = welcomeGift(welcomed.push(person.id)) * 100;
    book(world, heldWallet(world, person), { kind: 'welcome_gift', hundredths, rideId: null });
  }
  return waiting;
}

/** What the finance agent writes about a person's gift. */
export function welcomeGiftLetter(world: World, person: Person): string {
  giveWelcomeGifts(world);
  const { welcomed } = world.part(create);
  const place = welcomed.indexOf(person.id) + 1 || welcomed.length + 1;
  const [first, second] = WELCOME_GIFTS;
  return `Finance Agent:

Hi ${person.fullName}.

Congratulations! Your verification welcome Bonus has arrived. ${welcomeGift(place)} Bonus was added to your Bonus Wallet. You are verified passenger #${place} in the ${person.countryCode} welcome campaign. Passengers #1-${first.lastPlace} receive ${first.bonus} Bonus, passengers #${first.lastPlace + 1}-${second.lastPlace} receive ${second.bonus} Bonus, and every verified passenger after that receives ${LATER_WELCOME_GIFT} Bonus.`;
}

/** What the company owes a passenger in Bonus; the verified start with the welcome gift. */
export function walletOf(world: World, person: Person): Wallet {
  giveWelcomeGifts(world);
  return heldWallet(world, person);
}

/** Negative hundredths take Bonus away; with a ride's id that is the ride's capture. */
export function addBonus(
  world: World,
  person: Person,
  kind: string,
  hundredths: number,
  rideId: string | null = null,
): void {
  book(world, walletOf(world, person), { kind, hundredths, rideId });
}
