/*
 * Lets the buyer enter or complete a delivery destination. The parent owns the entry, and each
 * control hands `set` a function that changes one field of the previous entry, so edits made close
 * together don't overwrite each other. Numbers stay as text throughout, which lets half-typed
 * input remain on screen.
 */
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { copyTable } from '../../ui_kit/copy/copy_table';
import { languageFromT, type Translate } from '../../ui_kit/copy/language_from_t';
import { withDecimalPoint } from '../../ui_kit/format/amounts';
import type { DestinationEntry } from './destination';

type Props = {
  value: DestinationEntry;
  set: (update: (previous: DestinationEntry) => DestinationEntry) => void;
  t: Translate;
  /**
   * Shows the address and comment as plain values and hides the coordinates; floor, elevator and
   * stair trips can still be edited.
   */
  lockedAddress?: boolean;
};

type TextName = 'address' | 'instructions' | 'lat' | 'lon' | 'floor' | 'required_stair_trips';

const formText = copyTable({
  whole: [
    'Enter a whole number from zero',
    'Введите целое число от нуля',
    'Адади пурраи аз сифр камнабударо ворид кунед',
    'Ingresa un número entero desde cero',
    'Noldan boshlab butun son kiriting',
  ],
});

/**
 * Digits with spaces around them pass, and so does an empty field: ' 12 ' is accepted, '-1' and
 * '1.5' are not.
 */
const isWhole = (typed: string) => /^\d*$/.test(typed.trim());

/** The server takes no other floor, and no other number of trips. */
export const isAccessPossible = ({ floor, required_stair_trips }: DestinationEntry): boolean =>
  isWhole(floor) && isWhole(required_stair_trips);

export function DestinationForm({ value, set, t, lockedAddress = false }: Props) {
  // One builder for all the text fields: `name` picks both the value read and the property
  // written.
  const field = (name: TextName, key: string, number = false) => (
    <Field
      title={t(key)}
      value={value[name]}
      number={number}
      onChange={(text) => set((previous) => ({ ...previous, [name]: number ? withDecimalPoint(text) : text }))}
    />
  );
  // Wrong input is kept and explained below the field, not refused. `isAccessPossible` applies the
  // same test, so the notice and that check agree.
  const count = (name: 'floor' | 'required_stair_trips', key: string) => (
    <>
      {field(name, key, true)}
      {!isWhole(value[name]) && <Notice text={formText(languageFromT(t), 'whole')} />}
    </>
  );
  return (
    <>
      {lockedAddress ? (
        <>
          <Value title={t('kelvo.address')} value={value.address} literal />
          <Value title={t('kelvo.instructions')} value={value.instructions} literal />
        </>
      ) : (
        <>
          {field('address', 'kelvo.address')}
          {field('instructions', 'kelvo.instructions')}
          <Notice text={t('kelvo.destinationCoordinates')} />
          {field('lat', 'kelvo.latitude', true)}
          {field('lon', 'kelvo.longitude', true)}
        </>
      )}
      {count('floor', 'kelvo.floor')}
      <Toggle
        title={t('kelvo.workingElevator')}
        value={value.suitable_working_elevator}
        onChange={(works) => set((previous) => ({ ...previous, suitable_working_elevator: works }))}
      />
      {count('required_stair_trips', 'kelvo.stairTrips')}
    </>
  );
}
