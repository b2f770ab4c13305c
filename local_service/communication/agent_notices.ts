/*
 * Adds a `notice` operation that puts an agent's letter into a passenger's inbox. The caller's
 * fields are laid over a prepared notice, the sending agent is read off the subject, and the
 * thread written to comes back as a record. `NOTICES` stands below the function that reads it, so
 * the module must have finished loading before `registerAgentNotices` is called.
 */
import type { FastifyInstance } from 'fastify';
import { completionLetters, shortCompletionLetter } from '../../src/communication/inbox/verification_letters';
import { requiredPerson } from '../accounts/people';
import { welcomeGiftLetter } from '../payments/bonus';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { threadRecord, writeToInbox } from './threads';

export function registerAgentNotices(_app: FastifyInstance, world: World): void {
  world.operations.add(
    'notice',
    `An agent writes into a passenger's inbox: ${Object.keys(NOTICES).join(', ')}; or a text of your own`,
    { phone: '+12695550100', notice: 'welcome_bonus' },
    ({ phone, notice = 'welcome_bonus', ...own }) => {
      const person = requiredPerson(world, phone);
      const letter = notice === 'welcome_bonus' && { body: welcomeGiftLetter(world, person) };
      // Later spreads win: the caller's own text over the welcome letter, and that over the
      // prepared notice. An unknown name spreads to nothing, so the caller must then bring both
      // subject and body.
      const { subject, body } = { ...NOTICES[notice], ...letter, ...own };
      if (!subject || !body) throw new Refusal(422, `There is no notice "${notice}".`);
      // 'Finance Agent - Bonus added' gives finance; a subject such as 'Hello' falls to
      // onboarding.
      const agent = subject.startsWith('Finance') ? 'finance' : 'onboarding';
      const start = { key: `${agent}:${subject}`, type: 'account', subject };
      return threadRecord(writeToInbox(world, person, start, 'system', body));
    },
  );
}

/**
 * `welcome_bonus` has no body here because its letter is composed for the person when the
 * operation runs.
 */
const NOTICES: Record<string, { subject: string; body?: string }> = {
  welcome_bonus: { subject: 'Finance Agent - Welcome Bonus' },
  referral_bonus: {
    subject: 'Finance Agent - Referral Bonus',
    body: 'Finance Agent: Congratulations! Your invited passenger finished verification. 10 Bonus was added to your Bonus Wallet as a referral reward.',
  },
  finance: {
    subject: 'Finance Agent - Bonus added',
    body: 'Finance Agent: 12,50 Bonus was added to your Bonus Wallet. You can use eligible Bonus toward rides and follow your balance in Wallet.',
  },
  documents: {
    subject: 'Onboarding Agent - Document update',
    body: 'Onboarding Agent: Please upload a clear replacement from the Documents screen.',
  },
  verified: {
    subject: 'Onboarding Agent - Passenger verification complete',
    body: `Onboarding Agent: ${shortCompletionLetter}`,
  },
  ...Object.fromEntries(
    Object.entries(completionLetters).map(([language, body]) => [
      `verified_${language}`,
      { subject: 'Onboarding Agent - Passenger verification complete', body },
    ]),
  ),
};
