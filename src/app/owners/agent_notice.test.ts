import { translate } from '../../localisation/translate';
import { buildPassengerAgentNotice, chooseAgentThread, welcomeCampaignNoticeBody } from './agent_notice';

const t = (key: string) => translate('en', key);
const thread = (subject: string, body = '', unread_count = 1) => ({
  id: subject,
  subject,
  unread_count,
  last_message: { id: `${subject} 1`, body, sender_role: 'agent' },
});
const asThread = (...values: Parameters<typeof thread>) =>
  thread(...values) as unknown as Parameters<typeof buildPassengerAgentNotice>[0];

test('the welcome Bonus goes first, and what was closed makes room for the next', () => {
  const threads = [
    asThread('Support', 'Hello'),
    asThread('Onboarding Agent - Document update'),
    asThread('Finance Agent - Bonus added', '', 0),
    asThread('Finance Agent - Welcome Bonus'),
  ];
  expect(chooseAgentThread(threads, new Set())?.subject).toBe('Finance Agent - Welcome Bonus');
  const closed = new Set(['Finance Agent - Welcome Bonus 1']);
  expect(chooseAgentThread(threads, closed)?.subject).toBe('Onboarding Agent - Document update');
});

test('a notice says what the agent wrote, and how much Bonus came', () => {
  const grant = 'Finance Agent: +12,50 Bonus was added to your Bonus Wallet as a referral reward.';
  expect(buildPassengerAgentNotice(asThread('Finance Agent - Referral Bonus', grant), 'en', t)).toMatchObject({
    kind: 'finance_welcome_bonus',
    amountText: '12.50 Bonus',
    body: t('inbox.notice.referralBonusBody'),
  });
  const replacement = 'Onboarding Agent: Please upload a clear replacement from the Documents screen.';
  expect(buildPassengerAgentNotice(asThread('Onboarding Agent - Document update', replacement), 'en', t)).toMatchObject(
    {
      kind: 'onboarding',
      body: 'Please upload a clear replacement from the Documents screen.',
    },
  );
});

test("the welcome campaign's terms are told in the passenger's language", () => {
  const terms =
    'You are verified passenger #217 in the tj welcome campaign. Passengers #1-500 receive 50 Bonus, passengers #501-2000 receive 25,5 Bonus, and every verified passenger after that receives 10 Bonus.';
  expect(welcomeCampaignNoticeBody(terms, 'es-419', t)).toBe(
    'Eres el pasajero #217 de la promoción de bienvenida de TJ. Los pasajeros #1–500 reciben 50 Bonus, #501–2000 reciben 25,5 Bonus y luego cada pasajero verificado recibe 10 Bonus.',
  );
  expect(welcomeCampaignNoticeBody('You are verified passenger #217.', 'es-419', t)).toBe(
    t('inbox.notice.welcomeBonusBody'),
  );
});

test('a long run of digits holds nothing up', () => {
  const started = performance.now();
  const body = `Finance Agent: ${'1'.repeat(20_000)}`;
  const notice = buildPassengerAgentNotice(asThread('Finance Agent - Bonus added', body), 'ru', t);
  expect(notice).toMatchObject({ body: expect.stringContaining('1111'), amountText: '' });
  expect(performance.now() - started).toBeLessThan(1000);
});
