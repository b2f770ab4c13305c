import type { FastifyInstance } from 'fastify';
import { isVerified } from '../accounts/capabilities';
import { type Person, people } from '../accounts/people';
import { Refusal } from '../refusal';
import { exactMoney } from '../rides/fares';
import { rides } from '../rides/rides';
import type { World } from '../world';
import { addBonus } from './bonus';
import { walletOwnerOf } from './bonus_routes';

const REFERRER_REWARD = 1000;
const REFERRED_REWARD = 500;

const CAMPAIGNS = [
  {
    id: 'new_in_town',
    title: 'New in town',
    description: 'For every verified passenger. No end date.',
    rides: 0,
    hundredths: 1500,
  },
  {
    id: 'ten_rides',
    title: 'Ten rides',
    description: 'Complete ten rides. No end date.',
    rides: 10,
    hundredths: 4000,
  },
];

type Campaign = (typeof CAMPAIGNS)[number];

/** Referrals by the invited person; claims as "person campaign". */
const create = () => ({
  referrals: new Map<Person, { referrer: Person; rewarded: boolean }>(),
  claims: new Set<string>(),
});

export function registerBonusRewards(app: FastifyInstance, world: World): void {
  const { referrals, claims } = world.part(create);
  const completedRides = (person: Person) =>
    rides(world)
      .historyOf(person)
      .filter(({ status }) => status === 'completed').length;

  function obstacle(person: Person, campaign: Campaign): string | null {
    if (claims.has(`${person.id} ${campaign.id}`)) return 'already_claimed';
    return completedRides(person) < campaign.rides ? 'more_rides_required' : null;
  }

  app.get('/api/passenger/bonus/referral/me', async (request) => {
    const person = walletOwnerOf(world, request);
    const referrer = referrals.get(person)?.referrer;
    return {
      referral_code: person.referralCode,
      accepted_referral: referrer ? { referrer_passenger_id: referrer.id, locked: true } : null,
      reward_policy: {
        referrer_reward_amount_bonus: exactMoney(REFERRER_REWARD),
        referred_reward_amount_bonus: exactMoney(REFERRED_REWARD),
      },
    };
  });

  app.post<{ Body: { referral_code?: string } }>('/api/passenger/bonus/referral/accept', async (request) => {
    const person = walletOwnerOf(world, request);
    if (referrals.has(person)) return { status: 'already_locked', accepted: false };
    const referrer = people(world)
      .all()
      .find(({ referralCode }) => referralCode === request.body.referral_code);
    if (!referrer) throw new Refusal(404, 'invalid_referral_code');
    if (referrer === person) throw new Refusal(400, 'self_referral_not_allowed');
    referrals.set(person, { referrer, rewarded: false });
    return { status: 'accepted', accepted: true };
  });

  rides(world).listen((ride, event) => {
    const person = people(world).get(ride.personId);
    const referral = person && referrals.get(person);
    if (event !== 'status' || ride.status !== 'completed' || !referral || referral.rewarded) return;
    if (!isVerified(person) || !isVerified(referral.referrer)) return;
    referral.rewarded = true;
    addBonus(world, referral.referrer, 'referral_reward', REFERRER_REWARD);
    addBonus(world, person, 'referral_reward', REFERRED_REWARD);
  });

  app.get('/api/passenger/bonus/campaigns', async (request) => {
    const person = walletOwnerOf(world, request);
    return {
      items: CAMPAIGNS.map((campaign) => {
        const reason = obstacle(person, campaign);
        const isClaimed = reason === 'already_claimed';
        return {
          id: campaign.id,
          campaign_key: campaign.id,
          title: campaign.title,
          description: campaign.description,
          reward_amount_bonus: exactMoney(campaign.hundredths),
          reward_amount_within_safety_cap: true,
          status: reason ? 'pending' : 'claimable',
          passenger_claim: isClaimed ? { status: 'claimed' } : null,
          disabled_reason: isClaimed ? null : reason,
          claimable: !reason,
        };
      }),
    };
  });

  app.post<{ Params: { id: string } }>('/api/passenger/bonus/campaigns/:id/claim', async (request) => {
    const person = walletOwnerOf(world, request);
    const campaign = CAMPAIGNS.find(({ id }) => id === request.params.id);
    if (!campaign) throw new Refusal(404, 'campaign_not_found');
    const reason = obstacle(person, campaign);
    if (reason) throw new Refusal(409, reason);
    claims.add(`${person.id} ${campaign.id}`);
    addBonus(world, person, 'campaign_reward', campaign.hundredths);
    return { status: 'claimed' };
  });
}
