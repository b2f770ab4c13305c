/*
 * Holds the pieces the step bodies share: inputs bound to a field by name, the standing of a step,
 * and the document list. The bound inputs read `view.fields` and write back through
 * `wizard.change` under the same name. Documents are stored on the record for the whole
 * onboarding, while each step keeps its own list of the ids it includes as evidence.
 */
import { Fragment } from 'react';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Toggle } from '../../../ui_kit/controls/toggle';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { evidenceField, switched } from '../partner_edits';
import type { FieldStep, StepFields, StepState } from '../partner_record';
import { isLocked } from '../partner_state';
import type { StepView } from './step_view';

/**
 * Maps each field to its own name if its value fits `Kind`, and to `never` otherwise; indexing by
 * all keys then leaves a union of the fitting names. So `Bound<string>` accepts `legal_name` but
 * rejects `use_venue_hours`, which is a boolean. The `-?` keeps `undefined` out of that union.
 */
type NamesOf<Kind> = { [Name in keyof StepFields]-?: NonNullable<StepFields[Name]> extends Kind ? Name : never };
type Bound<Kind> = { view: StepView; name: NamesOf<Kind>[keyof StepFields]; textKey: string };

export function StepText({ view, name, textKey, multiline }: Bound<string> & { multiline?: boolean }) {
  return (
    <Field
      title={view.t(textKey)}
      value={view.fields[name]}
      multiline={multiline}
      onChange={(text) => view.wizard.change({ [name]: text })}
    />
  );
}

export function StepSwitch({ view, name, textKey }: Bound<boolean>) {
  return (
    <Toggle
      title={view.t(textKey)}
      value={view.fields[name]}
      onChange={(isOn) => view.wizard.change({ [name]: isOn })}
    />
  );
}

type Standing = { standing: StepState | undefined; t: Translate };

export const StepStanding = ({ standing, t }: Standing) => (
  <>
    <Status value={standing?.status} t={t} />
    <StepGaps standing={standing} t={t} />
  </>
);

/** What the step lacks, and what its review said. */
export function StepGaps({ standing, t }: Standing) {
  // An empty reason is treated like a missing one and draws nothing.
  const reason = standing?.review?.reason;
  return (
    <>
      <Blockers values={standing?.missing} t={t} />
      {reason ? <Value title={t('kelvo.partner.reviewReason')} value={reason} userText /> : null}
    </>
  );
}

/**
 * The document kind sent for evidence of the location. Unlike the business kinds it does not come
 * from the requirements.
 */
const LOCATION_EVIDENCE = 'location_evidence';

/**
 * Attaching needs a saved record, so at revision 0 the buttons are disabled and a notice says why.
 * The toggles below list every document of the record, whichever step it was added from; switching
 * one off takes its id out of this step's list and leaves the document itself on the record.
 */
export function Documents({ view, step }: { view: StepView; step: FieldStep }) {
  const { wizard, state, record, fields, t } = view;
  const ofBusiness = record.requirements?.fields.filter(({ kind }) => kind === 'DOCUMENT') ?? [];
  const ofVenue = [{ key: LOCATION_EVIDENCE, label: t('kelvo.partner.locationEvidence') }];
  // Looks through both groups because the list can hold documents of either. A kind found in
  // neither is shown by its raw name.
  const kindName = (kind: string) => [...ofBusiness, ...ofVenue].find(({ key }) => key === kind)?.label ?? kind;
  // Names the field of this step that holds the included ids. `wizard.upload` asks the same
  // function, so a new upload shows up here as switched on.
  const list = evidenceField(step);
  return (
    <>
      <Notice text={t('kelvo.partner.privateEvidence')} />
      {(step === 'BUSINESS' ? ofBusiness : ofVenue).map(({ key, label }) => (
        <Button
          key={key}
          secondary
          title={`${t('kelvo.partner.attach')} · ${label}`}
          disabled={isLocked(state) || record.revision === 0}
          onPress={() => wizard.upload(key, step)}
        />
      ))}
      {record.documents.map(({ id, document_kind }) => (
        <Fragment key={id}>
          <Value title={t('kelvo.partner.document')} value={kindName(document_kind)} />
          <Toggle
            title={t('kelvo.partner.includeEvidence')}
            value={fields[list]?.includes(id)}
            onChange={(isOn) => wizard.change({ [list]: switched(fields[list], id, isOn) })}
          />
        </Fragment>
      ))}
      {record.revision === 0 && <Notice text={t('kelvo.partner.saveBeforeEvidence')} />}
    </>
  );
}
