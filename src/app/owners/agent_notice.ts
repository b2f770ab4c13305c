import { localizePassengerAgentMessageBody } from '../../communication/inbox/agent_texts';
import type { CommunicationThread } from '../../core_api/endpoints/communication_api';
import { type AppLanguage, normalizeLanguage } from '../../localisation/languages';
import type { TranslateText } from '../../localisation/text_keys';

export type AgentNotice = {
  noticeId: string;
  threadId: string;
  kind: 'finance_welcome_bonus' | 'finance' | 'onboarding_verification_complete' | 'onboarding';
  kicker: string;
  title: string;
  body: string;
  /** A number and the word Bonus, or empty. */
  amountText: string;
  primaryLabel: string;
  secondaryLabel: string;
};

const welcomeBonus = 'Finance Agent - Welcome Bonus';
const referralBonus = 'Finance Agent - Referral Bonus';
const verificationComplete = 'Onboarding Agent - Passenger verification complete';

/** Changes with each message, so that a later one of the same thread is news again. */
export const noticeIdOf = ({ id, last_message }: CommunicationThread) => String(last_message?.id || id || '');

/** The thread to lift out of the inbox: an agent wrote, and nobody has read or closed it. The welcome Bonus goes first. */
export function chooseAgentThread(
  threads: readonly CommunicationThread[],
  dismissed: ReadonlySet<string>,
): CommunicationThread | undefined {
  const unread = threads.filter(
    (thread) =>
      /^(Onboarding|Finance) Agent -/.test(thread.subject ?? '') &&
      Number(thread.unread_count) > 0 &&
      !dismissed.has(noticeIdOf(thread)),
  );
  return unread.find(({ subject }) => subject?.startsWith(welcomeBonus)) ?? unread[0];
}

export function cleanAgentNoticeBody(text: string): string {
  return text
    .replace(/^Onboarding Agent:\s*/i, '')
    .replace(/^Finance Agent:\s*/i, '')
    .trim();
}

export function extractBonusAmount(text: string): string {
  const amount = /(?<!\d)(\d+(?:[.,]\d{1,4})?)\s*Bonus/i.exec(text)?.[1];
  return amount ? `${amount.replace(',', '.')} Bonus` : '';
}

const campaignTemplates: Record<AppLanguage, string> = {
  en: 'You are passenger #{number} in the {country} welcome campaign. Passengers #{firstStart}–{firstEnd} receive {firstAmount}, #{secondStart}–{secondEnd} receive {secondAmount}, and every verified passenger after that receives {ongoingAmount}.',
  ru: 'Вы — пассажир №{number} в приветственной акции {country}. Пассажиры №{firstStart}–{firstEnd} получают {firstAmount}, №{secondStart}–{secondEnd} — {secondAmount}, далее каждый верифицированный пассажир получает {ongoingAmount}.',
  tg: 'Шумо мусофири №{number} дар иқдоми истиқболии {country} ҳастед. Мусофирони №{firstStart}–{firstEnd} {firstAmount}, №{secondStart}–{secondEnd} {secondAmount} ва баъд аз он ҳар мусофири тасдиқшуда {ongoingAmount} мегирад.',
  uz: 'Siz {country} kutib olish aksiyasida №{number} yo‘lovchisiz. №{firstStart}–{firstEnd} yo‘lovchilar {firstAmount}, №{secondStart}–{secondEnd} yo‘lovchilar {secondAmount}, undan keyin har bir tasdiqlangan yo‘lovchi {ongoingAmount} oladi.',
  'es-419':
    'Eres el pasajero #{number} de la promoción de bienvenida de {country}. Los pasajeros #{firstStart}–{firstEnd} reciben {firstAmount}, #{secondStart}–{secondEnd} reciben {secondAmount} y luego cada pasajero verificado recibe {ongoingAmount}.',
};

const campaignPosition = /verified passenger #(?<number>\d+) in the (?<country>[a-z]{2}) welcome campaign\./i;
const bonus = String.raw`\d+(?:[.,]\d+)? Bonus`;
const campaignTiers = new RegExp(
  String.raw`Passengers #(?<firstStart>\d+)-(?<firstEnd>\d+) receive (?<firstAmount>${bonus}), ` +
    String.raw`passengers #(?<secondStart>\d+)-(?<secondEnd>\d+) receive (?<secondAmount>${bonus}), ` +
    String.raw`and every verified passenger after that receives (?<ongoingAmount>${bonus})\.`,
  'i',
);

/** The campaign's terms as the server wrote them, in the passenger's language. */
export function welcomeCampaignNoticeBody(body: string, language: string, t: TranslateText): string {
  const position = campaignPosition.exec(body)?.groups;
  const tiers = campaignTiers.exec(body)?.groups;
  if (!position || !tiers) return t('inbox.notice.welcomeBonusBody');
  const fields: Record<string, string> = { ...position, ...tiers, country: position.country?.toUpperCase() ?? '' };
  return campaignTemplates[normalizeLanguage(language)].replace(/\{(\w+)\}/g, (_, name) => fields[name] ?? '');
}

/** Null for a thread that can't be opened or told apart from others. */
export function buildPassengerAgentNotice(
  thread: CommunicationThread,
  language: AppLanguage,
  t: TranslateText,
): AgentNotice | null {
  const threadId = thread.id ?? '';
  if (!threadId) return null;
  const subject = thread.subject ?? '';
  const rawBody = thread.last_message?.body ?? '';
  const common = {
    noticeId: noticeIdOf(thread),
    threadId,
    primaryLabel: t('inbox.notice.openMessage'),
    secondaryLabel: t('inbox.notice.later'),
  };
  const body =
    cleanAgentNoticeBody(localizePassengerAgentMessageBody(rawBody, language, t)) || t('inbox.notice.fallbackBody');

  if (!subject.startsWith('Finance Agent -')) {
    return {
      ...common,
      kind: subject === verificationComplete ? 'onboarding_verification_complete' : 'onboarding',
      kicker: t('inbox.notice.onboardingKicker'),
      title: t('inbox.notice.verificationUpdateTitle'),
      body,
      amountText: '',
    };
  }
  const finance = { ...common, kicker: t('inbox.notice.financeKicker'), amountText: extractBonusAmount(rawBody) };
  const festive = { ...finance, kind: 'finance_welcome_bonus', secondaryLabel: t('inbox.notice.great') } as const;
  if (subject.startsWith(referralBonus)) {
    return { ...festive, title: t('inbox.notice.referralBonusTitle'), body: t('inbox.notice.referralBonusBody') };
  }
  if (subject.startsWith(welcomeBonus)) {
    const terms = welcomeCampaignNoticeBody(rawBody, language, t);
    return { ...festive, title: t('inbox.notice.welcomeBonusTitle'), body: terms };
  }
  return { ...finance, kind: 'finance', title: t('inbox.notice.financeUpdateTitle'), body };
}
