import { useContext } from 'react';
import type { AppLanguage } from '../../../../localisation/languages';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { executorOfferText } from '../../../ui_kit/copy/executor_offer_text';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { amount } from '../../../ui_kit/format/reads';
import { DueContext, Landmark } from '../../../ui_kit/frame/landmark';
import { AttemptCard } from '../../payment/attempt_card';
import {
  awaitsCourier,
  isStillAsked,
  mayApproveAdvance,
  ordererPays,
  paymentBase,
  reportsTransfers,
} from '../order_decisions';
import type { FollowedOrder, ParticipantPayments, PaymentAttempt, PlanRead, RunWrite } from '../order_reads';

const SEARCH_TEXTS = new Map<unknown, Parameters<typeof executorOfferText>[1]>([
  ['PERSONAL_WAITING', 'waiting'],
  ['PERSONAL_WAIT_ENDED', 'ended'],
  ['UNAVAILABLE', 'unavailable'],
]);

type Props = {
  api: Pick<KelvoAPI, 'participantAction'>;
  order: FollowedOrder;
  plan: PlanRead | null;
  participant: ParticipantPayments | null;
  language: AppLanguage;
  t: Translate;
  run: RunWrite;
};

/** The search while there is no courier, then the assignment with its payments. */
export function CourierCards({ api, order, plan, participant, language, t, run }: Props) {
  const isDue = useContext(DueContext);
  const { assignment_reference: assignment, courier_search: search } = order;
  if (!assignment) {
    if (!search || search.state === 'NOT_REQUESTED' || !awaitsCourier(order)) return null;
    return (
      <Card title={t('kelvo.requestCourier')}>
        <Notice text={executorOfferText(language, SEARCH_TEXTS.get(search.state) ?? 'searching')} />
      </Card>
    );
  }

  const { a1_terms: terms, attempts = [] } = participant ?? {};
  const portions = order.fulfillment?.portions ?? [];
  const transfers = reportsTransfers(order, plan);
  const reportSent = ({ portion_id, attempt_id, revision }: PaymentAttempt) =>
    run(() =>
      api.participantAction(assignment.id, 'sent', {
        ...paymentBase(order, plan, portion_id),
        attempt_id,
        expected_revision: revision,
      }),
    );
  return (
    <>
      <Card title={t('kelvo.courierAssigned')}>
        <Status value={assignment.state} t={t} />
      </Card>
      {mayApproveAdvance(order, plan, participant) && (
        <Landmark place="advance">
          <Button
            secondary={!isDue('advance')}
            title={t('kelvo.consentA1')}
            onPress={() =>
              run(() => api.participantAction(assignment.id, 'a1-consent', { ...paymentBase(order, plan), ...terms }))
            }
          />
        </Landmark>
      )}
      {terms && (
        <Card title={t('kelvo.prefundReconciliation')}>
          <Value
            title={t('kelvo.maximumExposure')}
            value={amount(terms.a1_requested_prefund_amount, terms.a1_requested_prefund_currency)}
          />
          <Notice text={t('kelvo.excessNotIncome')} />
        </Card>
      )}
      {attempts
        .filter(({ attempt }) => isStillAsked(order, attempt))
        .map(({ attempt }) => (
          <Landmark key={attempt.attempt_id} place={`attempt:${attempt.attempt_id}`}>
            <AttemptCard
              attempt={attempt}
              t={t}
              recipientPays={!ordererPays(order)}
              onSent={transfers ? reportSent : undefined}
            />
          </Landmark>
        ))}
      {portions.length > 0 && (
        <Card title={t('kelvo.pickupProgress')}>
          {portions.map(({ id, status }) => (
            <Status key={id} value={status} t={t} />
          ))}
        </Card>
      )}
    </>
  );
}
