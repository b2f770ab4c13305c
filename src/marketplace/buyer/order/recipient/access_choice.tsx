/*
 * Shows the changed access with its prices and, while the decision is open, offers ground level or
 * paid stairs. Each choice takes one of three ways: the orderer who pays decides directly, a
 * recipient's recorded agreement is passed on, or the recipient is first invited to agree. The
 * write is handed to the page's runner, which reports failures and reads the page again, so an
 * invitation can become a decision on the next read.
 */
import { useState } from 'react';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Toggle } from '../../../ui_kit/controls/toggle';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { deliveryBinding, required } from '../../../ui_kit/format/bindings';
import { amount } from '../../../ui_kit/format/reads';
import { codeText } from '../../../ui_kit/format/status_text';
import { recipientIssueBinding } from '../../recipient/recipient_bindings';
import type { RecipientProjection } from '../../recipient/recipient_records';
import { isAccessOpen, ordererPays } from '../order_decisions';
import type { Delivery, FollowedOrder, RunWrite } from '../order_reads';
import { Deadline } from './deadline';
import { isCurrent } from './payer_invitations';

type Props = {
  api: Pick<KelvoAPI, 'deliver' | 'recipientIssue'>;
  order: FollowedOrder;
  projection: RecipientProjection | null;
  delivery: Delivery;
  busy: boolean;
  t: Translate;
  run: RunWrite;
};

/** The payer's decision when the courier finds other stairs than were agreed. */
export function BuyerAccessChoice(props: Props) {
  const { order, delivery, t } = props;
  const access = delivery.access_change;
  // Without an access change there is nothing to decide, and no empty card is left behind.
  if (!access) return null;
  const { amounts, observed_access: observed, payer_decision_deadline: deadline } = access;
  return (
    <Card title={t('kelvo.recipient.accessChange')}>
      <Notice text={t('kelvo.recipient.accessNoForcedWork')} />
      <Value title={t('kelvo.floor')} value={observed?.floor} />
      <Value title={t('kelvo.stairTrips')} value={observed?.required_stair_trips} />
      <Value title={t('kelvo.recipient.stairs')} value={amount(amounts?.paid_stair_fee, amounts?.currency)} />
      <Value title={t('kelvo.recipient.ground')} value={amount(amounts?.ground_level_stair_fee, amounts?.currency)} />
      <Value title={t('kelvo.deliveryAmount')} value={amount(amounts?.delivery_service_unchanged, amounts?.currency)} />
      <Deadline at={deadline} order={order} t={t} />
      <Status value={access.work_state} t={t} />
      {isAccessOpen(delivery) ? (
        <Choices key={[order.id, order.current_revision, access.id].join(':')} {...props} proposal={access.id} />
      ) : (
        <Notice
          text={
            access.payer_choice
              ? codeText(t, 'kelvo.recipient.choice.', access.payer_choice)
              : t('kelvo.recipient.accessExpired')
          }
        />
      )}
    </Card>
  );
}

/**
 * Its consent belongs to one proposal on one order revision. The parent's key, for example
 * order:2:stairs, changes with any of these, which mounts it anew and clears a tick given for
 * earlier terms.
 */
function Choices({ api, order, projection, delivery, busy, t, run, proposal }: Props & { proposal: string }) {
  const [consent, setConsent] = useState(false);

  // Works out for one choice whether its button is enabled and what it would send. The order of
  // the checks matters: a paying orderer never goes through an invitation.
  function stepFor(access_choice: string) {
    const choice = { access_proposal_id: proposal, access_choice };
    // Returns a function and sends nothing yet, so the binding and the required assignment are
    // evaluated at the press and not while rendering. The choice is spread after the binding and
    // wins if a key occurs in both.
    const decide =
      (action: string, more = {}) =>
      () =>
        api.deliver(required(order.assignment_reference).id, action, {
          ...deliveryBinding(delivery, order.context_generation),
          ...choice,
          ...more,
        });
    if (ordererPays(order)) return { allowed: consent, write: decide('access-decide', { consent: true }) };
    // Agreement is matched per proposal and per choice. With only ACCESS:stairs:PAID_STAIRS on
    // record, the paid button sends the decision while the ground level button still sends an
    // invitation. A null projection finds no agreement.
    if (projection?.payer_consent_keys.includes(`ACCESS:${proposal}:${access_choice}`)) {
      return { allowed: true, write: decide('access-recipient-decision') };
    }
    const extra = { access_mission_id: delivery.mission_id, ...choice };
    return {
      allowed: isCurrent(order, projection),
      // The invitation goes to the order and not to the assignment, so it names the delivery's
      // mission along with the proposal and the choice.
      write: () =>
        api.recipientIssue(order.id, recipientIssueBinding(order, required(projection), 'PAYER_CONSENT', extra)),
    };
  }

  return (
    <>
      {ordererPays(order) && (
        <Toggle title={t('kelvo.recipient.explicitFinancialConsent')} value={consent} onChange={setConsent} />
      )}
      {['GROUND_LEVEL', 'PAID_STAIRS'].map((choice) => {
        // Computed afresh on each render, so ticking the consent enables both buttons at once for
        // a paying orderer.
        const { allowed, write } = stepFor(choice);
        return (
          <Button
            key={choice}
            title={t(`kelvo.recipient.choice.${choice}`)}
            disabled={busy || !allowed}
            onPress={() => run(write)}
          />
        );
      })}
    </>
  );
}
