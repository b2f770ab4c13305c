/*
 * Checks the kit's controls by rendering them inside the contexts that set the default, buyer,
 * work or business look, then pressing, typing or rerendering. Several tests change the business,
 * the zone or the list between two steps, to see that nothing begun under the old one takes effect
 * under the new. The English texts are loaded once and shared through `t`. `stored` and
 * `drawnPress` are filled by small components as they render, so that a test can read what they
 * last held.
 */
import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import { type ReactNode, useState } from 'react';
import { clock } from '../../../platform/clock';
import { beginTap, endTap, forgetTap } from '../../../platform/double_tap';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { phone } from '../../../test_kit/phone';
import { BusinessVisualContext, BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { Blockers } from '../controls/blockers';
import { Button } from '../controls/button';
import { ButtonsUnseen } from '../controls/buttons_unseen';
import { Field } from '../controls/field';
import { IconButton } from '../controls/icon_button';
import { Status } from '../controls/status';
import { Toggle } from '../controls/toggle';
import { Value } from '../controls/value';
import { BusinessChoices, BusinessDetails } from './business/business_groups';
import { BusinessNav } from './business/business_nav';
import { packingProgress } from './work/packing_groups';
import { WorkVisualProvider } from './work/work_visual';
import { WorkPage } from './work_page/work_page';
import { WorkPrimaryAction } from './work_page/work_primary_action';

const ID = '0a1b2c3d-0000-4000-8000-0000abcdef12';

let t: (key: string) => string;
// The `test.each` tables are built before this runs, so they can't use `t`; only test bodies may.
beforeAll(async () => {
  t = await loadMarketplaceTexts('en');
});

/**
 * A null identity gives a null context, which means no business look at all.
 */
const inBusiness = (children: ReactNode, identity: string | null = 'shop') => (
  <BusinessVisualContext value={identity ? { identity, language: 'en' } : null}>{children}</BusinessVisualContext>
);
const press = (role: string, name: string) => fireEvent.press(screen.getByRole(role, { name }));

// The words stand in the order of the first four controls below: value, button, status, blocker.
// The short `#abcdef12` is the last eight characters of `ID`.
test.each([
  ['default', ['#abcdef12', 'OWNER', 'Current state unknown — refresh', 'Verify the working phone in your profile.']],
  ['buyer', ['—', 'OWNER', 'Current state unknown — refresh', 'The seller cannot accept new purchases yet.']],
  ['work', ['#abcdef12', 'OWNER', 'Cooling', 'Working phone is not verified']],
  ['business', ['Record', 'Owner', 'Chilled', 'Verify the working phone in your profile.']],
])('the %s look wins over those before it and has its own words', async (look, words) => {
  // The contexts overlap on purpose: the work row also has the buyer's on, and the business row
  // also has work enabled, so each must win over the look before it.
  await render(
    <BuyerShoppingContext value={look === 'buyer' || look === 'work' ? 'en' : null}>
      <WorkVisualProvider enabled={look === 'work' || look === 'business'}>
        {inBusiness(
          <>
            <Value title="Order" value={ID} />
            <Button title="OWNER" />
            <Status value="CHILLED" t={t} />
            <Blockers values={['PHONE_REQUIRED']} t={t} />
            <Value title="Account" value={`${ID} 1.5 TJS`} literal />
          </>,
          look === 'business' ? 'shop' : null,
        )}
      </WorkVisualProvider>
    </BuyerShoppingContext>,
  );
  // The literal value is expected in full in each look, though the same `ID` without `literal` is
  // shortened or replaced.
  for (const text of [...words, `${ID} 1.5 TJS`]) expect(screen.getByText(text)).toBeOnTheScreen();
});

test('on a page that has just changed only the button at its foot is heard', async () => {
  const heard: string[] = [];
  await render(
    <ButtonsUnseen value>
      <Button title="Agree" onPress={() => heard.push('Agree')} />
      <Button presentation="primary" title="Show code" onPress={() => heard.push('Show code')} />
    </ButtonsUnseen>,
  );
  // Both buttons are pressed, so a list with one entry proves that the ordinary one ignored its
  // press.
  for (const button of screen.getAllByRole('button')) await userEvent.press(button);
  expect(heard).toEqual(['Show code']);
});

test('the second tap of a double tap takes no consent back, and leaves no second page', async () => {
  const heard: unknown[] = [];
  await render(
    <>
      <Toggle title="Agree" value={false} onChange={(isOn) => heard.push(isOn)} />
      <IconButton icon="arrow-left" label="Back" onPress={() => heard.push('Back')} />
    </>,
  );
  // Contains everything, so both taps count as landing in the same view.
  const view = { textContent: '', contains: () => true };
  const tapTwice = async (label: string, event: string, values: readonly unknown[]) => {
    // Forgets the taps on the previous control. They were at the same spot, so the first tap on
    // "Back" could otherwise pass for a repeat.
    forgetTap();
    for (const value of values) {
      const tap = { atMs: clock.monotonic(), x: 100, y: 100, view };
      beginTap(tap);
      endTap(tap);
      await fireEvent(screen.getByLabelText(label), event, value);
    }
  };
  await tapTwice('Agree', 'valueChange', [true, false]);
  // The second "Agree" tap carries false, as a switch that has just turned on would send; only the
  // true before it may be heard.
  await tapTwice('Back', 'press', [{}, {}]);
  expect(heard).toEqual([true, 'Back']);
});

let stored: string;
function Form({ zone }: { zone: string }) {
  const [value, setValue] = useState('2024-02-01T05:00:00Z');
  // Written on each render, so it holds what the form would keep, apart from what the field
  // displays.
  stored = value;
  return <Field title="Opens" date timeZone={zone} value={value} onChange={setValue} />;
}

describe('a business date field', () => {
  const field = () => screen.getByLabelText('Opens');

  // Berlin is two hours ahead of UTC in July, so 10:00 is kept as 08:00Z. On 27 October 2024 its
  // clocks go back from 03:00 to 02:00, so 02:30 names two moments and the text stays as typed. In
  // the last two rows the shop or the zone changes before the field is left, and the text isn't
  // converted either.
  test.each([
    ['01.07.2024 10:00', 'shop', 'Europe/Berlin', '2024-07-01T08:00:00Z', '01.07.2024 08:00:00 UTC'],
    ['27.10.2024 02:30', 'shop', 'Europe/Berlin', '27.10.2024 02:30', '27.10.2024 02:30'],
    ['01.07.2024 10:00', 'other shop', 'Europe/Berlin', '01.07.2024 10:00', '01.07.2024 10:00'],
    ['01.07.2024 10:00', 'shop', 'Asia/Dushanbe', '01.07.2024 10:00', '01.07.2024 10:00'],
  ])('%p, left in the %s in %s, is kept as %p', async (typed, business, zone, value, shown) => {
    const page = await render(inBusiness(<Form zone="Europe/Berlin" />));
    await fireEvent(field(), 'focus');
    await fireEvent.changeText(field(), typed);
    // Comes between typing and blur, so the text was typed under the first shop and zone but is
    // left under the row's own.
    await page.rerender(inBusiness(<Form zone={zone} />, business));
    await fireEvent(field(), 'blur');
    expect([stored, field().props.value]).toEqual([value, shown]);
    // The message about a time that occurs twice must appear for the October row and for no other.
    expect(screen.queryByText(/occurs twice/) !== null).toBe(typed.startsWith('27.10'));
  });
});

let drawnPress: (() => unknown) | undefined;
/**
 * Wraps a button as a caller's own component might, and records the `onPress` that the list hands
 * down, which isn't necessarily the `choose` given in the markup.
 */
function Second(button: { title: string; onPress: () => unknown }) {
  drawnPress = button.onPress;
  return <Button {...button} secondary />;
}

test('choices fold behind the chosen one, and a press on an outdated list does nothing', async () => {
  const choose = jest.fn();
  // `secondary={false}` marks North as the chosen one, which is why the folded list is named
  // "Point: North".
  const choices = (disabled: boolean) =>
    inBusiness(
      <BusinessChoices title="Point" identity="points">
        <Button title="North" secondary={false} disabled={disabled} />
        <Second title="South" onPress={choose} />
      </BusinessChoices>,
    );
  const page = await render(choices(false));
  expect(screen.queryByText('South')).toBeNull();
  await press('combobox', 'Point: North');
  // Taken before the rerender, because drawing `Second` again overwrites `drawnPress`.
  const outdated = drawnPress;
  await page.rerender(choices(true));
  outdated?.();
  expect(choose).not.toHaveBeenCalled();
  // The same choice pressed on the current list does count: `choose` runs once and the list folds
  // again.
  await press('button', 'South');
  expect([choose.mock.calls.length, screen.queryByText('South')]).toEqual([1, null]);
});

test('details close for another business, and are always shown outside the look', async () => {
  const details = (business: string | null) =>
    inBusiness(
      <BusinessDetails title="More" identity="offer">
        <Button title="Archive" />
      </BusinessDetails>,
      business,
    );
  const isShown = () => screen.queryByRole('button', { name: 'Archive' }) !== null;
  const page = await render(details('shop'));
  await press('button', 'More');
  expect(isShown()).toBe(true);
  // The details keep their own identity, "offer"; only the business around them differs, and that
  // is enough to close them.
  await page.rerender(details('other shop'));
  expect(isShown()).toBe(false);
  await page.rerender(details(null));
  expect(isShown()).toBe(true);
});

test('the five tabs select, route, or stay off', async () => {
  const [onSelect, onRoute] = [jest.fn(), jest.fn()];
  await render(inBusiness(<BusinessNav selected="profile" onSelect={onSelect} onRoute={onRoute} toolsEnabled />));
  for (const name of ['Today', 'Orders', 'Scanner', 'Business']) await press('tab', name);
  // Orders is pressed too but appears in neither list, since `ordersEnabled` isn't given. Today
  // selects, while Scanner and Business route.
  expect([onSelect.mock.calls, onRoute.mock.calls]).toEqual([[['home']], [['scan'], ['seller']]]);
  expect(screen.getByRole('tab', { selected: true })).toHaveAccessibleName('Business');

  // While the keyboard is up no tab may be found; hiding it brings all five back.
  await act(() => phone.keyboard.show());
  expect(screen.queryAllByRole('tab')).toEqual([]);
  await act(() => phone.keyboard.hide());
  expect(screen.getAllByRole('tab')).toHaveLength(5);
});

// The order tells where the action went: written first, "Accept" comes last only when the page has
// moved it to its foot. That takes an active action on a page that is neither pending nor barred
// by `allowPrimary`.
test.each([
  [{}, true, ['Note', 'Accept']],
  [{}, false, ['Accept', 'Note']],
  [{ pending: true }, true, ['Accept', 'Note']],
  [{ allowPrimary: false }, true, ['Accept', 'Note']],
])('on a work page with %j an action that is active %p stands as in %j', async (props, active, order) => {
  const onPress = jest.fn();
  await render(
    <WorkPage t={t} title="Task" {...props}>
      <WorkPrimaryAction intent="accept" active={active}>
        <Button title="Accept" onPress={onPress} />
      </WorkPrimaryAction>
      <Button title="Note" />
    </WorkPage>,
  );
  expect(screen.getAllByText(/^(Accept|Note)$/).map(({ children }) => children[0])).toEqual(order);
  // Wherever it stands, the button must still call its handler exactly once.
  await press('button', 'Accept');
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('a line counts as inspected only with all its packages, and only where all must be', () => {
  const pack = (package_id: string, line_id: string | null, outcome: string) => ({
    package_id,
    line_id,
    item_check_required: true,
    item_check: { outcome },
  });
  // Package b is pending, so the line "apples" isn't done although a is accepted. Package c has no
  // line and counts as one by itself: one line of two, two packages of three.
  const packages = [pack('a', 'apples', 'ACCEPTED'), pack('b', 'apples', 'PENDING'), pack('c', null, 'ACCEPTED')];
  expect(packingProgress(packages)).toEqual({ lines: '1 / 2', packages: '2 / 3' });
  // One package that doesn't require a check is enough to give null for the whole list.
  expect(packingProgress([...packages, { package_id: 'd' }])).toBeNull();
});
