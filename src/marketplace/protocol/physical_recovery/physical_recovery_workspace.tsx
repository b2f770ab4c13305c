/*
 * Draws the card on which someone opens, picks and works through recovery cases. The outer
 * component builds an identity from the person and the target, and the inner one calls the hook
 * once and hands the resulting panel to its parts. Opening a case goes through `press`, acting on
 * one through `pressCase`, and the camera's capture through `sendPhoto`. The card is left out when
 * there is nothing to open, no case on file and no unsettled write to tell of.
 */
import { formatDate, readMoment } from '../../../localisation/dates';
import type { AppLanguage } from '../../../localisation/languages';
import { CameraCapture } from '../../ui_kit/camera/camera_capture';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { dotted } from '../../ui_kit/format/dotted';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { UnsettledWrite, useTellsUnsettled } from '../../ui_kit/frame/unsettled_write';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import { type CaseControls, type PhysicalRecoveryInputs, useCaseControls } from './case_controls';
import { PackageRow } from './package_row';
import { physicalRecoveryText } from './physical_recovery_text';
import { type AcceptedDutyCandidate, type HeldCase, isClosed, mayRelease } from './recovery_case';

type Props = PhysicalRecoveryInputs & { panel: CaseControls };

function Standing({ panel, api, language, t }: Props) {
  const { text } = panel;
  // The order is a ranking: an unsettled write hides a failure, and a failure hides the reading
  // state.
  if (panel.unknown) {
    return (
      <UnsettledWrite
        {...panel.wayOut}
        api={api}
        t={t}
        language={language}
        notice={text('pending')}
        checkTitle={text('reconcile')}
      />
    );
  }
  if (panel.failure) return <Notice text={recoveryMessage(panel.failure, language)} />;
  // A background read stays silent while a case is on screen; the loading notice is for when there
  // is none.
  if (panel.reading) return panel.held ? null : <Notice text={text('loading')} />;
  // An outdated case stays visible with this notice, while its buttons are disabled through
  // `mayAct`.
  return panel.held && !panel.fresh ? <Notice text={text('retained')} /> : null;
}

function candidateTitle({ trigger, venue_name, accepted_at }: AcceptedDutyCandidate, language: AppLanguage): string {
  const accepted = readMoment(accepted_at);
  // Any trigger other than AUTHORITY is worded as a passed deadline.
  const cause = physicalRecoveryText(language, trigger === 'AUTHORITY' ? 'scope' : 'deadline');
  return dotted(cause, venue_name, accepted && formatDate(accepted, language));
}

/**
 * There is no case yet whose revision could be compared, so these buttons use `press`, which asks
 * for the very reading they were drawn from. The failed-delivery button goes away once a case is
 * held.
 */
function Openings({ panel, api, language, failedAssignment }: Props & { failedAssignment: string | null }) {
  const { reason, text, press } = panel;
  const disabled = !panel.mayAct;
  return (
    <>
      {panel.candidates.map((candidate) => {
        // The revision and generation are sent back as they were read. One task may be listed
        // under two triggers, so the React key joins the task id and the trigger.
        const { task_id, task_revision, assignment_generation, trigger } = candidate;
        const body = { reason, task_revision, assignment_generation, trigger };
        return (
          <Button
            key={`${task_id} ${trigger}`}
            literal
            secondary
            title={candidateTitle(candidate, language)}
            disabled={disabled}
            onPress={() => press(() => api.openAcceptedDutyRecovery(task_id, body))}
          />
        );
      })}
      {panel.incoming.map(({ transfer_id, task_id, assignment_id }) => {
        // The task id picks the route again, and the transfer id travels in the body on one route
        // and as an argument on the other.
        const open = () =>
          task_id
            ? api.openAcceptedIncoming(task_id, { reason, transfer_id })
            : api.openLastMileIncoming(assignment_id ?? '', transfer_id, { reason });
        return (
          <Button
            key={transfer_id}
            literal
            secondary
            title={text('choose')}
            disabled={disabled}
            onPress={() => press(open)}
          />
        );
      })}
      {failedAssignment !== null && !panel.held && (
        <Button
          literal
          title={text('open')}
          disabled={disabled}
          onPress={() =>
            press(() => api.openLastMileRecovery(failedAssignment, { reason, trigger: 'FAILED_DELIVERY_REVIEW' }))
          }
        />
      )}
    </>
  );
}

function OpenCase({ panel, held }: { panel: CaseControls; held: HeldCase }) {
  // A missing plan and an empty one both show the review notice; one planned package is enough to
  // remove it. Release concerns the whole case, so it is sent without a package.
  const { data, packages } = held.record;
  return (
    <>
      {Object.keys(data?.plan ?? {}).length === 0 && <Notice text={panel.text('review')} />}
      {packages.map((one) => (
        <PackageRow key={one.package_id} panel={panel} held={held} one={one} />
      ))}
      {mayRelease(held) && (
        <Button
          literal
          title={panel.text('release')}
          disabled={!panel.mayAct}
          onPress={() => panel.pressCase(held, () => panel.sendAction(held, 'release', undefined, {}))}
        />
      )}
    </>
  );
}

function PhysicalRecovery({ identity, ...inputs }: PhysicalRecoveryInputs & { identity: string }) {
  const panel = useCaseControls(identity, inputs);
  const { items, held, text } = panel;
  // Null unless opening was asked for and the target is a COURIER one; the rest of the component
  // reads null as no offer.
  const failedAssignment = inputs.requestOpen && inputs.target?.kind === 'COURIER' ? inputs.target.fact.id : null;
  const tellsUnsettled = useTellsUnsettled(panel.unknown, panel.wayOut);
  // Something to open is enough to show the reason field, even without a case, because opening
  // requires a reason too.
  const mayOpen = failedAssignment !== null || panel.incoming.length + panel.candidates.length > 0;
  const isOpen = held !== null && !isClosed(held.record);
  // `AutomaticRead` stands outside the card's condition: inside it, a hidden card would stop the
  // automatic reads that could bring its first case. It is blocked during a write. Financial
  // reviews are shown for closed cases as well.
  return (
    <>
      <AutomaticRead onRead={panel.refresh} blocked={!inputs.enabled || panel.busy} />
      {(mayOpen || items.length > 0 || tellsUnsettled) && (
        <Card title={text('title')}>
          <Standing {...inputs} panel={panel} />
          {items.length > 1 &&
            items.map((item) => (
              <Button
                key={item.case_id}
                literal
                secondary
                title={`${text('choose')} · ${text(item.party === 'RECEIVER' ? 'accept' : 'title')}`}
                disabled={panel.busy}
                onPress={() => panel.select(item)}
              />
            ))}
          {(isOpen || mayOpen) && (
            <Field multiline title={text('reason')} value={panel.reason} onChange={(reason) => panel.set({ reason })} />
          )}
          <Openings {...inputs} panel={panel} failedAssignment={failedAssignment} />
          {held && (isOpen ? <OpenCase panel={panel} held={held} /> : <Notice text={text('closed')} />)}
          {held?.record.financial_reviews.map(({ case_id, next_action }) => (
            <Notice
              key={case_id}
              text={text(next_action?.startsWith('READ_') ? 'financialReceipt' : 'financialPending')}
            />
          ))}
          <CameraCapture
            visible={panel.camera !== null}
            purpose="GENERAL_PICKUP"
            t={inputs.t}
            onCancel={() => panel.set({ camera: null })}
            onCapture={panel.sendPhoto}
          />
        </Card>
      )}
    </>
  );
}

/** A handover that went wrong, for whoever holds the goods or is to receive them. */
export function PhysicalRecoveryWorkspace(inputs: PhysicalRecoveryInputs) {
  const { actor, generation, orderId, target } = inputs;
  // In a JSON array undefined becomes null, so a missing order id and a null one give the same
  // identity. Actor "u" with generation 1 and nothing else gives ["u",1,null,null,null].
  const identity = JSON.stringify([actor, generation, orderId, target?.kind, target?.fact.id]);
  // As the key, it remounts everything on a change, which drops the reason, the camera and the
  // picked case. The hook also gets it as the key of its read and its mutation.
  return <PhysicalRecovery key={identity} identity={identity} {...inputs} />;
}
