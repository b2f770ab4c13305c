/*
 * Draws the step for the pickup place, its hours and the way in. The pickup place belongs to the
 * point and can be switched on or off here, not edited. Separate hours are edited only while the
 * venue's hours are not used. The editors keep no copy of the hours: each edit passes a complete
 * new list to `wizard.change`, and the screen is drawn again from `fields`.
 */
import { useState } from 'react';
import { numberOrNull } from '../../../../toolkit/lenient_values';
import { Card } from '../../../ui_kit/controls/card';
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { Toggle } from '../../../ui_kit/controls/toggle';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { withDecimalPoint } from '../../../ui_kit/format/amounts';
import { type DayHours, WEEK, withDay, withoutDay } from '../../point_page/hours';
import { StepSwitch, StepText } from './step_controls';
import type { StepView } from './step_view';

type HoursProps = { hours: readonly DayHours[]; onChange: (hours: DayHours[]) => void; t: Translate };

/**
 * A day is on when the list has an entry for it. Switching Monday on adds an entry with empty
 * `opens` and `closes`, which makes its two fields appear; switching it off takes the entry away
 * together with its times. The times are held as typed, without a check here.
 */
function HoursEditor({ hours, onChange, t }: HoursProps) {
  return WEEK.map((day) => {
    const entry = hours.find((one) => one.day === day);
    return (
      <Card key={day} title={t(`kelvo.map.day.${day}`)}>
        <Toggle
          title={t('kelvo.partner.worksThisDay')}
          value={entry !== undefined}
          onChange={(isOn) => onChange(isOn ? [...hours, { day, opens: '', closes: '' }] : withoutDay(hours, day))}
        />
        {entry &&
          (['opens', 'closes'] as const).map((end) => (
            <Field
              key={end}
              title={t(`kelvo.partner.${end}`)}
              value={entry[end]}
              onChange={(text) => onChange(withDay(hours, { ...entry, [end]: text }))}
            />
          ))}
      </Card>
    );
  });
}

/**
 * Gives the number a typed text stands for, or null when there is none. The decimal sign is
 * normalised first.
 */
const floorOf = (text: string) => numberOrNull(withDecimalPoint(text));

/** Shows what was typed while that means the held number, so that "-" can become "-1". */
function FloorField({ wizard, fields: { floor = null }, t }: StepView) {
  // The raw text is kept apart from the number in the step. After typing "2" the held floor is 2
  // and the text is shown; if a discard then brings the floor back to 5, the text no longer
  // matches and 5 is shown.
  const [typed, setTyped] = useState('');
  return (
    <Field
      number
      title={t('kelvo.floor')}
      value={floorOf(typed) === floor ? typed : floor}
      onChange={(text) => {
        setTyped(text);
        wizard.change({ floor: floorOf(text) });
      }}
    />
  );
}

export function PickupHoursStep(view: StepView) {
  // An unset `use_venue_hours` counts as off, so the hours editor is shown then too. Switching to
  // the venue's hours hides the editor but leaves `fulfillment_hours` in the step.
  const { wizard, fields, t } = view;
  // A point has at most one pickup place, so the toggle writes a list of one id or an empty list.
  // Without a pickup place a notice stands in for the toggle.
  const { label, pickup } = wizard.point;
  return (
    <>
      <Value title={t('kelvo.point')} value={label} userText />
      <Value title={t('kelvo.partner.pickup')} value={pickup?.label} userText />
      {pickup ? (
        <Toggle
          title={t('kelvo.partner.usePickup')}
          value={fields.pickup_point_ids?.includes(pickup.id)}
          onChange={(isOn) => wizard.change({ pickup_point_ids: isOn ? [pickup.id] : [] })}
        />
      ) : (
        <Notice text={t('kelvo.partner.pickupMissing')} />
      )}
      <StepSwitch view={view} name="use_venue_hours" textKey="kelvo.partner.sameHours" />
      {!fields.use_venue_hours && (
        <HoursEditor
          hours={fields.fulfillment_hours ?? []}
          onChange={(fulfillment_hours) => wizard.change({ fulfillment_hours })}
          t={t}
        />
      )}
      <StepText view={view} name="handoff_instructions" textKey="kelvo.partner.handoffInstructions" multiline />
      <StepText view={view} name="entrance" textKey="kelvo.partner.entrance" />
      <StepText view={view} name="access_instructions" textKey="kelvo.partner.access" multiline />
      <FloorField {...view} />
    </>
  );
}
