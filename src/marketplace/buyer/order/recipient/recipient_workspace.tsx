/*
 * Lets the buyer ask somebody else who receives the order for agreement, consent, payment or a
 * handoff code, and open the invitations already sent. An issued request goes through the page's
 * runner and closes whatever was open; opening one fills a small store, and its window presses
 * back with the state it was drawn from. An order for oneself gets only a short notice. The rest
 * lives under a key made of order and role revisions, so a change in either starts it afresh.
 */
import { type ReactNode, useContext, useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { required } from '../../../ui_kit/format/bindings';
import { orderBucket } from '../../../ui_kit/format/order_presentation';
import { codeText } from '../../../ui_kit/format/status_text';
import { DueContext, Landmark } from '../../../ui_kit/frame/landmark';
import type { PaymentNames } from '../../payment/payment_workspace';
import { recipientIssueBinding } from '../../recipient/recipient_bindings';
import type { RecipientProjection, RecipientRoles } from '../../recipient/recipient_records';
import type { RunWrite } from '../order_reads';
import { Deadline } from './deadline';
import { mayAskForCode, openInvitations } from './invitation_rules';
import { InvitationView } from './invitation_view';
import { createOpenedInvitation, type RecipientAPI } from './opened_invitation';
import { isCurrent, type PayerFacts, payerInvitations } from './payer_invitations';

type Props = PayerFacts & {
  api: RecipientAPI;
  projection: RecipientProjection | null;
  busy: boolean;
  pending: boolean;
  run: RunWrite;
  /** What the page says of a failed request, for the windows that cover it. */
  trouble: ReactNode;
  names: PaymentNames;
};

export function RecipientWorkspace(props: Props) {
  const { order, projection, t } = props;
  // The projection may not be read yet; the roles on the order then decide what to draw, while the
  // buttons stay locked.
  const roles = projection?.roles ?? order.recipient_roles;
  if (!roles || roles.recipient_kind === 'SELF') {
    return (
      <Card title={t('kelvo.recipient.setup')}>
        <Notice text={t('kelvo.recipient.self')} />
      </Card>
    );
  }
  // A new revision, context generation or roles revision gives another key. React then remounts
  // the part below, and an invitation opened under the old terms is gone with its tick.
  const scope = [order.id, order.current_revision, order.context_generation, roles.revision].join(':');
  return <OtherRecipient key={scope} {...props} roles={roles} />;
}

function OtherRecipient(props: Props & { roles: RecipientRoles }) {
  const { api, order, projection, roles, t, run } = props;
  const { id, current_revision } = order;
  // Depends on the id and revision, not on the order object: a refreshed read of the same revision
  // keeps the open invitation.
  const opened = useMemo(() => createOpenedInvitation(api, { id, current_revision }), [api, id, current_revision]);
  // The returned function is the cleanup, so unmounting closes the invitation and ends the watch
  // on the app's state.
  useEffect(() => opened.start(), [opened]);
  // This exact object goes back with each press. Copying it first would make `changeConsent` and
  // `decide` ignore the press, since they compare identity.
  const seen = useStore(opened.store);
  const isDue = useContext(DueContext);
  // Its answer comes first: a new one would take its place.
  const isOpen = (purpose: string) => openInvitations(projection, purpose).length > 0;
  // Used at the door, or answered on another phone.
  const isOver = projection?.challenges.some(
    (one) => one.challenge_id === seen.inbox?.challenge_id && one.state !== 'AWAITING',
  );
  // Buttons also lock when the projection is missing or of another revision, so nothing is issued
  // on terms that no longer hold.
  const disabled = props.busy || props.pending || !isCurrent(order, projection);

  const invite = (purpose: string, extra = {}) =>
    run(async () => {
      // The binding is built when the runner starts the write. A failure here skips the closing
      // below, and the open invitation stays.
      await api.recipientIssue(id, recipientIssueBinding(order, required(projection), purpose, extra));
      opened.close();
    });

  // Nothing is prepared any more, and nobody is asked.
  const isCancelled = orderBucket(order) === 'cancelled';
  // Blockers from the projection win over those of the roles, even when its list is empty; the
  // roles serve only if it has none to give.
  const blockers = isCancelled ? [] : (projection?.preparation_blockers ?? roles.blockers);

  // Each payer's button is keyed by its extra ids as text: goods consent gives '{}', a quote q1
  // gives '{"quote_id":"q1"}'. The open window is drawn last, and only while its challenge is
  // still awaited.
  return (
    <Card title={t('kelvo.recipient.workspace')}>
      <Notice text={t('kelvo.recipient.noAccount')} />
      <Status value={roles.willingness} t={t} />
      <Value title={t('kelvo.recipient.payer')} value={codeText(t, 'kelvo.recipient.', roles.payer_kind)} />
      {/* They say themselves that the preparation waits for the recipient. */}
      {roles.willingness === 'PENDING' && !isCancelled && !blockers?.length ? (
        <Notice text={t('kelvo.recipient.beforePreparation')} />
      ) : (
        <Blockers values={blockers} t={t} />
      )}
      {roles.willingness === 'DECLINED' && <Notice text={t('kelvo.recipient.declined')} />}
      {roles.willingness === 'PENDING' && !isCancelled && (
        <Button
          secondary={!isDue('inviteRecipient')}
          title={t('kelvo.recipient.invite')}
          disabled={disabled}
          onPress={() => invite('WILLINGNESS')}
        />
      )}
      {payerInvitations(roles, props).map(({ title, purpose, extra }) => (
        <Button
          key={JSON.stringify(extra)}
          secondary={isOpen(purpose) || !isDue('askPayer')}
          title={title}
          disabled={disabled}
          onPress={() => invite(purpose, extra)}
        />
      ))}
      {mayAskForCode(roles, order) && (
        <Button
          secondary={!isDue('recipientCode')}
          title={t('kelvo.recipient.handoffIssue')}
          disabled={disabled}
          onPress={() => invite('HANDOFF')}
        />
      )}
      <Notice text={t('kelvo.recipient.devInbox')} />
      {projection?.challenges.map(({ challenge_id, purpose, state, deadline, can_open }) => (
        <Landmark key={challenge_id} place={`invitation:${challenge_id}`}>
          <Card title={codeText(t, 'kelvo.recipient.purpose.', purpose, 'kelvo.details')}>
            <Status value={state} t={t} />
            <Deadline at={deadline} order={order} t={t} />
            <Button
              secondary={!isDue(`invitation:${challenge_id}`)}
              title={t('kelvo.recipient.openInbox')}
              disabled={disabled || !can_open}
              onPress={() => opened.open(challenge_id, run)}
            />
          </Card>
        </Landmark>
      ))}
      {seen.inbox && !isOver && (
        <InvitationView
          order={order}
          names={props.names}
          inbox={seen.inbox}
          consent={seen.consent}
          disabled={disabled}
          trouble={props.trouble}
          t={t}
          onConsent={(consent) => opened.changeConsent(seen, consent)}
          onDecide={(action) => void opened.decide(seen, action, run)}
          onClose={opened.close}
        />
      )}
    </Card>
  );
}
