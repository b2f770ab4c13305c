/*
 * Pins down the restyling rules by their results: single styles first, then a whole sheet, then
 * the limits between dark and light, and last the elements as rendered with the look on and off.
 * Expected colours come mainly from the design tokens, while sizes and faces are written out.
 */
import { render, screen } from '@testing-library/react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { WorkVisualProvider } from '../work/work_visual';
import { WorkPressable, WorkText, WorkView } from './work_elements';
import { foreground, isDark, workStyle, workStyleSheet } from './work_style_sheet';

// Each row is an entry name, the dark style and the whole result. The name matters: 'cancelButton'
// gets the surface colour and a touch size, 'submit' the accent alone, and 'buttonText' neither.
test.each([
  ['screen', { backgroundColor: '#000' }, { backgroundColor: orvaColors.canvas }],
  [
    'cancelButton',
    { backgroundColor: '#111111' },
    { backgroundColor: orvaColors.surface, minHeight: 48, minWidth: 44 },
  ],
  ['submit', { backgroundColor: 'rgba(255, 255, 255, 0.1)' }, { backgroundColor: orvaColors.accent }],
  ['buttonText', { color: '#FFF' }, { color: orvaColors.text }],
  [
    'title',
    { fontSize: 30, lineHeight: 36, fontWeight: 700 as const },
    { fontSize: 24, lineHeight: 30, fontFamily: 'NotoSansBold', fontWeight: 'normal' },
  ],
  [
    'card',
    { padding: 20, borderWidth: 2, borderColor: '#333' },
    { padding: 12, borderWidth: 1, borderColor: orvaColors.border },
  ],
])('%s %j becomes %j', (name, style, restyled) => {
  expect(workStyle(name, style)).toEqual(restyled);
});

test('only overlays that are not fixed are restyled when that is asked for', () => {
  const dark = { backgroundColor: '#000' };
  // list is no overlay and menuLogo is fixed, so both keep the very same object; menuItem alone
  // gets a new one.
  const sheet = workStyleSheet({ list: dark, menuItem: dark, menuLogo: dark }, true, true, ['menuLogo']);
  expect(Object.values(sheet).map((style) => style === dark)).toEqual([true, false, true]);
});

test('the edges of dark', () => {
  // '#535353' sums to 249, just under the limit of 250, and '#545454' to 252.
  expect(['#535353', '#545454', '#000000ff', 'rgb(0,0,0)'].map(isDark)).toEqual([true, false, false, false]);
  expect(['#757575', '#767676', '#000'].map((backgroundColor) => foreground({ backgroundColor }))).toEqual([
    '#FFFFFF',
    undefined,
    undefined,
  ]);
});

// With the look on, the sheet has already turned weight 700 into a face, and the text must still
// come out bold. Its white comes from the button's red.
test.each([
  [true, 'Completed', { color: '#FFFFFF', fontFamily: 'NotoSansBold' }],
  [false, 'COMPLETED', { fontWeight: '700' }],
] as const)('with the look %p a text on a red button reads %p', async (enabled, text, style) => {
  await render(
    <WorkVisualProvider enabled={enabled}>
      <WorkView>
        <WorkPressable style={{ backgroundColor: orvaColors.danger }}>
          <WorkText style={workStyleSheet({ text: { fontWeight: '700' } }, enabled).text}>
            {'completed'.toUpperCase()}
          </WorkText>
        </WorkPressable>
      </WorkView>
    </WorkVisualProvider>,
  );
  expect(screen.getByText(text)).toHaveStyle(style);
});
