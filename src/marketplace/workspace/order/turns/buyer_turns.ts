import { sumExactAmounts } from '../../../../localisation/exact_money';
import type { AppLanguage } from '../../../../localisation/languages';
import { historyText } from '../../../buyer/history/history_copy';
import {
  canConfirmReceipt,
  canHandCash,
  isAcceptable,
  isAccessOpen,
  isPaymentPaused,
  isPickup,
  mayApproveAdvance,
  needsCourierRequest,
  openRoutes,
  ordererPays,
  planBlockers,
  reportsTransfers,
  serviceAttempts,
} from '../../../buyer/order/order_decisions';
import type { FollowedOrder } from '../../../buyer/order/order_reads';
import {
  awaitedInvitations,
  lacksCode,
  mustInvite,
  openInvitations,
} from '../../../buyer/order/recipient/invitation_rules';
import { payerInvitations } from '../../../buyer/order/recipient/payer_invitations';
import { awaitsPayer } from '../../../buyer/payment/attempt_rules';
import { offeredActions, recoverySourceKey } from '../../../buyer/payment/recovery_case';
import { caseText } from '../../../buyer/payment/recovery_case_text';
import { isReportable } from '../../../buyer/payment/transfers';
import { type BuyerPickupTask, mayReceive } from '../../../buyer/pickup/pickup_task';
import { obligationOf } from '../../../buyer/problems/refusal_decisions';
import { openCasesOf, replacementOriginalLine } from '../../../buyer/problems/refusal_records';
import { consolidatedText } from '../../../collection/shoppers/collection_copy';
import {
  collectedOrderSchema,
  isCollected,
  isSearching,
  isUnstaffed,
  needsShopper,
  partKey,
  partsOf,
  placeOf,
  taskOf,
} from '../../../collection/shoppers/collection_records';
import type { GoodsRecoveryCaseList } from '../../../protocol/recovery/goods_recovery_cases';
import { goodsRecoveryText } from '../../../protocol/recovery/goods_recovery_text';
import { completionText } from '../../../ui_kit/copy/completion_text';
import { executorOfferText } from '../../../ui_kit/copy/executor_offer_text';
import { catalogueText, type Translate } from '../../../ui_kit/copy/language_from_t';
import { pickupText } from '../../../ui_kit/copy/pickup_copy';
import { buyerAmount, isZeroAmount } from '../../../ui_kit/format/amounts';
import { dotted } from '../../../ui_kit/format/dotted';
import { orderBucket } from '../../../ui_kit/format/order_presentation';
import { publicProductName } from '../../../ui_kit/format/product_name';
import { codeText } from '../../../ui_kit/format/status_text';
import type { OrderFamily } from '../order_family';
import { goodsName, orderNames } from '../order_names';

/** What the page's panels have read for themselves, as far as somebody's turn depends on it. */
export type PanelFacts = {
  goods?: GoodsRecoveryCaseList;
  /** The state of the search for a market shopper, by the part of the goods that one collects. */
  searches?: Readonly<Record<string, string>>;
  /** The place's groups whose goods the courier has. */
  collected?: readonly string[];
  /** By the task. */
  pickups?: Readonly<Record<string, BuyerPickupTask>>;
};

export type TurnFacts = {
  family: OrderFamily;
  panels: PanelFacts;
  /** The payment whose report has no answer yet: who is asked for it pays twice. */
  reported?: unknown;
  language: AppLanguage;
  t: Translate;
};

/** Something that goes on only when the buyer acts. */
export type Turn = {
  kind: TurnKind;
  /** The landmark of the card that has the button. */
  place: string;
  title: string;
  about?: string | null;
  sum?: string;
  /** From then on it is too late. */
  until?: string | null;
};

type Facts = TurnFacts & { order: FollowedOrder; pays: boolean; isDelivery: boolean };
type Row = (facts: Facts) => readonly Omit<Turn, 'kind'>[];

const when = (holds: boolean, turn: Omit<Turn, 'kind'>) => (holds ? [turn] : []);

const isCancelling = ({ goods }: PanelFacts) =>
  goods?.cases.some(({ family }) => family === 'ORDER_CANCELLATION') === true;

const transfersDue = ({ order, pays, isDelivery, reported }: Facts) => {
  const { cards = [], next_payment_id } = order.payment_workspace ?? {};
  const due = pays && isDelivery ? cards.filter((card) => isReportable(card) && card.id !== reported) : [];
  return [...due].sort((a, b) => Number(b.id === next_payment_id) - Number(a.id === next_payment_id));
};

const payGoods: Row = (facts) =>
  transfersDue(facts).map(({ id, instruction }) => ({
    place: `transfer:${id}`,
    title: facts.t('kelvo.transfer.workspace'),
    about: instruction.recipient_label,
    sum: buyerAmount(instruction.amount, instruction.currency, facts.language),
  }));

function purchases({ order, language, t }: Facts) {
  const collected = collectedOrderSchema.safeParse(order).data;
  const tasks = collected?.zemra_groups.filter(({ state }) => state === 'ACCEPTED') ?? [];
  return tasks.flatMap(({ lines }) =>
    lines.flatMap((line) => {
      const found = line.candidate?.data;
      if (found?.state !== 'AWAITING_BUYER_DECISION') return [];
      return {
        place: `purchase:${line.candidate?.id}`,
        title: t('kelvo.state.AWAITING_BUYER_DECISION'),
        about: publicProductName(line, language),
        sum: buyerAmount(found.actual_amount, found.currency_code, language),
        until: found.buyer_deadline,
      };
    }),
  );
}

function shoppersToChoose({ order, panels, language }: Facts) {
  const collected = collectedOrderSchema.safeParse(order).data;
  if (!collected) return [];
  return collected.data.venue_groups.flatMap(partsOf).flatMap((part) => {
    const phase = panels.searches?.[partKey(part)];
    const isOpen =
      phase !== undefined &&
      needsShopper(collected, part) &&
      isUnstaffed(taskOf(collected, part)) &&
      !isSearching(phase) &&
      phase !== 'ASSIGNED' &&
      !isCollected(order, collected, part, panels.collected);
    return when(isOpen, {
      place: `collection:${partKey(part)}`,
      title: consolidatedText(language, phase === 'WAITING_TRUSTED_CHOICE' ? 'waiting' : 'optionalCollection'),
      about: dotted(placeOf(collected, part, language), part.branch?.public_name),
    });
  });
}

function pickupStep(task: BuyerPickupTask, isOnlyPlace: boolean, { order, reported, language }: Facts) {
  const { scope, payment, challenges } = task;
  if (!scope || task.state === 'RECEIVED') return [];
  const total = buyerAmount(scope.settlement.components.total, scope.settlement.components.currency, language);
  const place = scope.point.label ?? '';
  const about = orderNames(order, language).placeNames[place] ?? place;
  const step = (key: Parameters<typeof pickupText>[1], sum?: string) => [
    { place: `pickup:${task.task_id}`, title: pickupText(language, key), about, sum },
  ];
  if (!task.pair_verified) return step('meeting');
  if (!task.terms_accepted) return step('terms', total);
  if (!payment && !isZeroAmount(scope.settlement.components.total)) return step('payment', total);
  const mustConfirm = challenges?.money?.state === 'AWAITING' && payment?.state !== 'RECIPIENT_CONFIRMED_RECEIVED';
  if (payment?.state === 'AWAITING_TRANSFER') return payment.attempt_id === reported ? [] : step('payment', total);
  // The money is handed over by now.
  if (mustConfirm) return step('verifyMoney');
  // With one place the page's own button has this step.
  return mayReceive(task) && !isOnlyPlace ? step('receipt') : [];
}

function extraWork({ family: { refusal }, language, t }: Facts) {
  return (refusal?.resolution_cases ?? []).flatMap(({ case_id, extra_work: work }) => {
    if (!work) return [];
    const { replacement_goods: goods, maximum_incremental_amount: most } = obligationOf(work);
    const title =
      work.state === 'COUNTERED'
        ? 'kelvo.expense.extra.COUNTERED'
        : work.can_payer_consent === true
          ? goods
            ? 'kelvo.replacementPayerConsent'
            : 'kelvo.extraPayerConsent'
          : work.can_invite_recipient_payer === true
            ? 'kelvo.extraPayerInvite'
            : null;
    const sum = buyerAmount(goods ? most : work.data.amount, work.data.currency, language);
    return title ? [{ place: `work:${case_id}`, title: t(title), sum }] : [];
  });
}

const payerQuestions = ({ order, isDelivery, family, t }: Facts) => {
  const { recipient, plan, ...others } = family;
  return isDelivery && recipient?.roles
    ? payerInvitations(recipient.roles, { ...others, order, projection: recipient, plan: plan?.plan, t })
    : [];
};

/** The courier hands nothing over before the money, so a paying recipient needs the code after it. */
const paysBeforeCode = (facts: Facts) =>
  openInvitations(facts.family.recipient, 'PAYMENT_SENT').length > 0 ||
  payerQuestions(facts).some(({ purpose }) => purpose === 'PAYMENT_SENT');

function paymentCases({ family, language }: Facts, isReturn: boolean) {
  return family.paymentCases.flatMap((held) => {
    const actions = offeredActions(held);
    if (actions.length === 0 || actions.includes('confirm') !== isReturn) return [];
    const sum = isReturn ? held.data?.remaining_return : held.binding?.amount;
    return {
      place: `case:${held.id}`,
      title: caseText(language, isReturn ? 'checkArrived' : 'question'),
      sum: buyerAmount(sum, held.binding?.currency, language),
    };
  });
}

/** In the order in which they press: first where somebody stands and waits, last what has no hurry. */
const ROWS = {
  accessChange: ({ family: { delivery }, language, t }) =>
    when(isAccessOpen(delivery), {
      place: 'access',
      title: t('kelvo.recipient.accessChange'),
      sum: buyerAmount(
        delivery?.access_change?.amounts?.paid_stair_fee,
        delivery?.access_change?.amounts?.currency,
        language,
      ),
      until: delivery?.access_change?.payer_decision_deadline,
    }),
  purchase: purchases,
  refusal: ({ order, family: { refusal }, language, t }) =>
    openCasesOf(refusal).map((problem) => {
      const line = replacementOriginalLine(order, problem);
      const reason = catalogueText(t, `kelvo.refusal.${problem.refusal_reason}`);
      return {
        place: `refusal:${problem.case_id}`,
        title: completionText(language, 'problems'),
        about: [line && publicProductName(line.snapshot, language), reason].filter(Boolean).join(' · '),
      };
    }),
  extraWork,
  approveAdvance: ({ order, family: { plan, participant }, language, t }) =>
    when(mayApproveAdvance(order, plan, participant), {
      place: 'advance',
      title: t('kelvo.consentA1'),
      sum: buyerAmount(
        participant?.a1_terms?.a1_requested_prefund_amount,
        participant?.a1_terms?.a1_requested_prefund_currency,
        language,
      ),
    }),
  payAdvance: ({ order, family: { plan, participant }, reported, language, t }) =>
    (reportsTransfers(order, plan) ? (participant?.attempts ?? []) : [])
      .filter(({ attempt }) => awaitsPayer(attempt) && attempt.attempt_id !== reported)
      .map(({ attempt: { attempt_id, data } }) => ({
        place: `attempt:${attempt_id}`,
        title: t('kelvo.payment'),
        about: order.assignment_reference?.display_name,
        sum: buyerAmount(data?.amount, data?.currency, language),
      })),
  payReplacement: (facts) => (facts.order.assignment_reference ? payGoods(facts) : []),
  cash: ({ order, family: { delivery }, reported, language, t }) => {
    const { cards = [], currency } = delivery?.financial?.cash_workspace ?? {};
    const due = cards.filter((card) => canHandCash(order, card) && card.attempt_id !== reported);
    return when(due.length > 0, {
      place: `cash:${due[0]?.attempt_id}`,
      title: t('kelvo.cash.workspace'),
      sum: buyerAmount(sumExactAmounts(due.map(({ amount }) => amount)), currency, language),
    });
  },
  payService: ({ pays, order, family: { delivery }, reported, language, t }) =>
    (pays && delivery ? serviceAttempts(delivery) : [])
      .filter(({ state, attempt_id }) => state === 'AWAITING_TRANSFER' && attempt_id !== reported)
      .map(({ attempt_id, data }) => ({
        place: `service:${attempt_id}`,
        title: t('kelvo.servicePayment'),
        about: order.assignment_reference?.display_name,
        sum: buyerAmount(data?.amount, data?.currency, language),
      })),
  recipientCode: (facts) => {
    const { recipient, delivery } = facts.family;
    return when(lacksCode(recipient, delivery, facts.order) && !paysBeforeCode(facts), {
      place: 'recipient',
      title: facts.t('kelvo.recipient.purpose.HANDOFF'),
    });
  },
  confirmReceipt: ({ order, family: { delivery }, t }) =>
    when(Boolean(delivery?.mission_id && order.assignment_reference && canConfirmReceipt(order, delivery)), {
      place: 'delivery',
      title: t('kelvo.deliveryProgress'),
    }),

  failedGoods: ({ order, panels, language }) =>
    (panels.goods?.source_refusals ?? []).map(({ id, product_name }) => ({
      place: `goods:${id}`,
      title: goodsRecoveryText(language, 'source'),
      about: product_name && goodsName(order, product_name, language),
    })),
  changedGoods: ({ order, panels, language }) =>
    (panels.goods?.cases ?? [])
      .filter(({ family, state }) => family === 'OBSERVED_SOURCE' && state === 'AWAITING_BUYER_SOURCE_CONSENT')
      .map(({ case_id, data }) => {
        const { product_name: name, unit_price, currency_code } = data?.proposed_terms ?? {};
        return {
          place: `goods:${case_id}`,
          title: goodsRecoveryText(language, 'observation'),
          about: name && goodsName(order, name, language),
          sum: buyerAmount(unit_price, currency_code, language),
        };
      }),
  inviteRecipient: ({ order, family: { recipient }, t }) =>
    when(mustInvite(recipient?.roles, recipient), {
      place: 'recipient',
      title: t('kelvo.recipient.invite'),
      about: order.data.recipient_details?.name,
    }),
  answerInvitation: (facts) =>
    awaitedInvitations(facts.family.recipient, facts.family.delivery)
      .filter(({ purpose }) => purpose !== 'HANDOFF' || !paysBeforeCode(facts))
      // Their yes would begin the preparation of an order that is to be cancelled.
      .filter(({ purpose }) => /^(HANDOFF|PAYMENT_SENT)$/.test(purpose) || !isCancelling(facts.panels))
      .map(({ challenge_id, purpose, deadline }) => ({
        place: `invitation:${challenge_id}`,
        title: codeText(facts.t, 'kelvo.recipient.purpose.', purpose, 'kelvo.details'),
        until: deadline,
      })),
  // Before the transfers: whoever opens the case of one is asked its question next.
  paymentQuestion: (facts) => paymentCases(facts, false),
  payGoods: (facts) => (facts.order.assignment_reference ? [] : payGoods(facts)),
  disputedTransfer: ({ order, language, t }) =>
    (order.payment_workspace?.cards ?? [])
      .filter((card) => card.state === 'PROBLEM_REPORTED' && card.can_open_pre_sent_recovery === true)
      .map(({ id, problem, instruction }) => ({
        place: `transfer:${id}`,
        title: t('kelvo.transfer.state.PROBLEM_REPORTED'),
        about: catalogueText(t, `kelvo.transfer.problem.${problem}`),
        sum: buyerAmount(instruction.amount, instruction.currency, language),
      })),
  recipientRefused: ({ family: { recipient }, t }) =>
    when(recipient?.roles?.willingness === 'DECLINED', {
      place: 'cancellation',
      title: t('kelvo.recipient.declined'),
    }),

  // One question of a kind at a time: the next could void the one that waits for its answer.
  askPayer: (facts) =>
    payerQuestions(facts)
      .filter(({ purpose }) => openInvitations(facts.family.recipient, purpose).length === 0)
      .map(({ title }) => ({ place: 'recipient', title, about: facts.t('kelvo.recipient.RECIPIENT') })),
  chooseShopper: shoppersToChoose,
  quote: ({ order, isDelivery, pays, family: { quotes, recipient }, language, t }) => {
    const quote = quotes.find(isAcceptable);
    const { delivery_service_amount, stair_fee, currency } = quote?.data.components ?? {};
    const isAgreed = pays || !quote || recipient?.payer_consent_keys.includes(`QUOTE:${quote.id}`) === true;
    const isRefused = recipient?.roles?.willingness === 'DECLINED';
    return when(isDelivery && !order.data.service_agreement && isAgreed && !isRefused, {
      place: quote ? `quote:${quote.id}` : 'quote',
      title: t(quote ? 'kelvo.deliveryQuote' : 'kelvo.requestQuote'),
      sum: quote && buyerAmount(sumExactAmounts([delivery_service_amount, stair_fee ?? 0]), currency, language),
    });
  },
  choosePlan: ({ order, family: { plan }, language, t }) =>
    when(Boolean(order.data.service_agreement) && openRoutes(order, plan).some(({ a_route }) => a_route !== 'A2'), {
      place: 'plan',
      title: isPaymentPaused(order, planBlockers(plan)) ? historyText(language, 'changed') : t('kelvo.paymentPlan'),
    }),
  agreePlan: ({ pays, family: { plan }, t }) =>
    when(pays && plan?.plan?.state === 'PENDING_PAYER_CONSENT', { place: 'plan', title: t('kelvo.paymentPlan') }),
  findCourier: ({ order, isDelivery, family: { plan }, language, t }) =>
    when(isDelivery && needsCourierRequest(order, plan), {
      place: 'plan',
      title:
        order.courier_search?.state === 'PERSONAL_WAIT_ENDED'
          ? executorOfferText(language, 'ended')
          : t('kelvo.requestCourier'),
    }),

  pickup: (facts) => {
    const { order, isDelivery, panels } = facts;
    const places = isDelivery ? [] : order.zemra_groups.filter(({ id }) => id);
    return places.flatMap(({ id }) => {
      const task = panels.pickups?.[id ?? ''];
      return task ? pickupStep(task, places.length === 1, facts) : [];
    });
  },

  moneyBack: ({ order, language }) =>
    (order.payment_workspace?.financial_recovery_sources ?? []).map((source) => ({
      place: `return:${recoverySourceKey(source)}`,
      title: caseText(language, 'returnTitle'),
      sum: buyerAmount(source.display_amount, source.currency, language),
    })),
  confirmReturn: (facts) => paymentCases(facts, true),
} satisfies Record<string, Row>;

export type TurnKind = keyof typeof ROWS;

const ON_THE_PAGE = /^(purchase|collection|pickup|goods|cancellation)\b/;
/** The other cards stand behind "Order details". */
export const isInDetails = (place: string): boolean => !ON_THE_PAGE.test(place);

/** Money that is owed back, or disputed, is settled in a cancelled order too. */
const AFTER_CANCELLING: readonly TurnKind[] = ['disputedTransfer', 'moneyBack', 'confirmReturn', 'paymentQuestion'];

/** Nobody spends more on an order that is being cancelled, or prepares it. */
const BARRED_WHILE_CANCELLING: readonly TurnKind[] = [
  'approveAdvance',
  'payAdvance',
  'payReplacement',
  'payGoods',
  'recipientRefused',
  'inviteRecipient',
  'askPayer',
  'chooseShopper',
  'quote',
  'choosePlan',
  'agreePlan',
  'findCourier',
];

/** All that waits for the buyer now, the most pressing first. Empty while nothing is known of the order's records. */
export function buyerTurns(facts: TurnFacts): Turn[] {
  const { family, panels } = facts;
  const { order } = family;
  if (family.partial) return [];
  const isCancelled = orderBucket(order) === 'cancelled';
  const all: Facts = { ...facts, order, pays: ordererPays(order), isDelivery: !isPickup(order) };
  return (Object.entries(ROWS) as [TurnKind, Row][]).flatMap(([kind, row]) => {
    if (isCancelled && !AFTER_CANCELLING.includes(kind)) return [];
    if (isCancelling(panels) && BARRED_WHILE_CANCELLING.includes(kind)) return [];
    return row(all).map((turn) => ({ kind, ...turn }));
  });
}
