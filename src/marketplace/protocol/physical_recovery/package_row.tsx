/*
 * Draws one package of a held case: its name, its plan, and either a settled mark or the steps
 * open to it. Which steps appear depends on the holder's photo, so location and condition are
 * entered first, the photo is sent, and the step buttons follow from the next reading. Location,
 * condition and camera live in the panel and are shared by the rows, whereas the external
 * reference and the inspection are local state that a changed key throws away. Each step then goes
 * out through the panel's `pressCase` and `sendAction`.
 */
import { useState } from 'react';
import { disposableOnly } from '../../../core_api/build_guards';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { dotted } from '../../ui_kit/format/dotted';
import type { CaseControls } from './case_controls';
import { externalReturnAck, type ReturnOutcome } from './external_return_ack';
import type { PhysicalRecoveryKey } from './physical_recovery_text';
import {
  type CaseAction,
  type HeldCase,
  isTold,
  NO_INSPECTION,
  packageOffers,
  passesInspection,
  type RecoveryPackage,
} from './recovery_case';

type Props = { panel: CaseControls; held: HeldCase; one: RecoveryPackage };

/**
 * A mode that isn't listed, null included, is shown as a transfer by `PackageRow`. The key type is
 * unknown so that such a mode can be looked up without a cast.
 */
const PLAN_NOTICES = new Map<unknown, PhysicalRecoveryKey>([
  ['RETURN_EXTERNAL', 'external'],
  ['RETURN_SELLER', 'return'],
  ['INCIDENT', 'incident'],
]);
const CONDITIONS = [
  ['PRESENT', 'present'],
  ['MISSING', 'missing'],
  ['DESTROYED', 'destroyed'],
] as const;
const OUTCOMES = [
  ['ACCEPTED', 'externalAccepted'],
  ['REFUSED', 'externalRefused'],
  ['UNAVAILABLE', 'externalUnavailable'],
] as const;
/**
 * Each name is both a field of `NO_INSPECTION` and a text key, so a new check has to exist in
 * both. `damage` is the one that must stay off to pass.
 */
const CHECKS = ['count', 'label', 'safe', 'damage', 'equipment'] as const;

/**
 * Works as a radio group. `chosen` is a plain string because the panel keeps the condition as one,
 * while `onChoose` gives back only a listed choice.
 */
function Choices<Choice extends string>(props: {
  panel: CaseControls;
  choices: ReadonlyArray<readonly [Choice, PhysicalRecoveryKey]>;
  chosen: string;
  onChoose(choice: Choice): void;
}) {
  return props.choices.map(([choice, key]) => (
    <Button
      key={choice}
      literal
      secondary
      checked={choice === props.chosen}
      title={`${choice === props.chosen ? '✓ ' : ''}${props.panel.text(key)}`}
      onPress={() => props.onChoose(choice)}
    />
  ));
}

type StepProps = Props & { title: PhysicalRecoveryKey; action: CaseAction; when?: boolean; fields?(): object };

/** A step that rests on the holder's own photo. `fields` may give a promise. */
function Step({ panel, held, one, title, action, when = true, fields }: StepProps) {
  // `fields` is called when the step is sent and not when it is drawn, so an acknowledgement
  // carries the time of sending. Without a photo the evidence id is undefined.
  const send = async () =>
    panel.sendAction(held, action, one, { evidence_id: one.own_evidence?.id, ...(await fields?.()) });
  return (
    <Button
      literal
      title={panel.text(title)}
      disabled={!panel.mayAct || !when}
      onPress={() => panel.pressCase(held, send)}
    />
  );
}

function ExternalReturn(props: Props) {
  const { panel, held, one } = props;
  const [reference, setReference] = useState('');
  // An outcome is chosen from the start, so the reference is the only entry in this form that can
  // hold the submit button back.
  const [outcome, setOutcome] = useState<ReturnOutcome>('UNAVAILABLE');
  // The revision and the source digest come from the drawn case, the same one that `pressCase`
  // compares with the current reading.
  const acknowledgement = () =>
    externalReturnAck({
      case_id: held.record.case_id,
      package_id: one.package_id,
      package_revision: one.revision,
      holder_user_id: panel.actor,
      source_sha256: held.record.data?.plan?.[one.package_id]?.external_source_sha256,
      outcome,
      external_reference: reference.trim(),
      synthetic: disposableOnly(),
    });
  return (
    <>
      <Field title={panel.text('externalRef')} value={reference} onChange={setReference} />
      <Choices panel={panel} choices={OUTCOMES} chosen={outcome} onChoose={(choice) => setOutcome(choice)} />
      <Step {...props} title="externalSubmit" action="external-ack" when={isTold(reference)} fields={acknowledgement} />
    </>
  );
}

function Inspection(props: Props) {
  const { text } = props.panel;
  const [found, setFound] = useState(NO_INSPECTION);
  // The equipment toggle isn't sent as a flag. `passesInspection` demands that it is on, and the
  // package's whole `required_equipment` list then goes out as used: a list of two entries is sent
  // as those two, an empty one as empty.
  const inspection = {
    package_count_match: found.count,
    label_match: found.label,
    packaging_safe: found.safe,
    visible_damage: found.damage,
    equipment_used: props.one.required_equipment,
    observation: found.observation.trim(),
  };
  return (
    <>
      <Field
        multiline
        title={text('inspectionObservation')}
        value={found.observation}
        onChange={(observation) => setFound({ ...found, observation })}
      />
      {CHECKS.map((key) => (
        <Toggle
          key={key}
          title={text(key)}
          value={found[key]}
          onChange={(isOn) => setFound({ ...found, [key]: isOn })}
        />
      ))}
      <Step {...props} title="accept" action="accept" when={passesInspection(found)} fields={() => ({ inspection })} />
    </>
  );
}

function OpenPackage(props: Props) {
  const { panel, held, one } = props;
  const { text, set } = panel;
  const { case_id, case_revision, data } = held.record;
  // Computed from the drawn reading, so a new photo changes the steps only after the case has been
  // read again.
  const offers = packageOffers(held, one);
  // What was entered for another revision or another photo says nothing about this one.
  const terms = JSON.stringify([case_id, case_revision, one.revision, one.own_evidence?.id]);
  // The photo button waits for a location because the location is sent with the photo. Opening the
  // camera raises `photosAsked`, say from 0 to 1, which changes the key of `Inspection` and
  // remounts it with all checks off, even if the camera is then cancelled. The count is shared, so
  // a photo of one package empties the inspection of another too.
  return (
    <>
      <Field title={text('location')} value={panel.location} onChange={(location) => set({ location })} />
      <Choices
        panel={panel}
        choices={CONDITIONS}
        chosen={panel.condition}
        onChoose={(condition) => set({ condition })}
      />
      <Button
        literal
        title={text('photo')}
        disabled={!panel.mayAct || !isTold(panel.location)}
        onPress={() => set({ camera: { held, one }, photosAsked: panel.photosAsked + 1 })}
      />
      {offers.handover && <Step {...props} title="handover" action="handover" />}
      {offers.externalAck && <ExternalReturn key={terms} {...props} />}
      {data?.external_ack?.[one.package_id] ? <Notice text={text('externalPending')} /> : null}
      {offers.accept && <Inspection key={`${terms} ${panel.photosAsked}`} {...props} />}
      {offers.incident && <Step {...props} title="incident" action="report-incident" />}
    </>
  );
}

export function PackageRow(props: Props) {
  const { panel, held, one } = props;
  const { text } = panel;
  // A package counts as settled here as soon as it has a disposition entry, with or without a
  // receipt id; its steps then disappear.
  const { data } = held.record;
  // Missing data, a missing map and a missing entry all give undefined, and then no plan notice is
  // drawn.
  const plan = data?.plan?.[one.package_id];
  const name = dotted(one.product_name, one.package_label);
  return (
    <Card>
      <Value literal title={text('package')} value={name || text('package')} />
      {plan && <Notice text={text(PLAN_NOTICES.get(plan.mode) ?? 'transfer')} />}
      {data?.dispositions?.[one.package_id] ? <Notice text={`${text('package')} ✓`} /> : <OpenPackage {...props} />}
    </Card>
  );
}
