/*
 * Covers the order of the offered languages, a failed save that is tried again, and the closing of
 * the chooser when the app leaves the foreground. The controls are found by their English texts,
 * which is why the picker is drawn with `language="en"`.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { SUPPORTED_APP_LANGUAGES } from '../../localisation/languages';
import { phone, resetPhone } from '../../test_kit/phone';
import { drawInApp } from '../../test_kit/render';
import { LanguagePicker, offeredLanguages } from './language_picker';

beforeEach(resetPhone);

// The allowed list limits the result but doesn't order it: 'tg' goes in first and 'ru' comes out
// first. An empty list sets no limit.
test.each([
  ['TJ', ['tg', 'ru', 'en'], ['ru', 'tg', 'en']],
  ['no region', [], ['ru', 'tg', 'uz', 'en', 'es-419']],
] as const)('offers the languages of %s in one order', (_region, allowed, offered) => {
  expect(offeredLanguages(SUPPORTED_APP_LANGUAGES, allowed)).toEqual(offered);
});

test('a choice that could not be kept is told, and can be made again', async () => {
  // Rejects once and then resolves, so the first "Done" leaves the chooser open and the second
  // closes it.
  const onChange = jest.fn().mockRejectedValueOnce(new Error('full')).mockResolvedValue('ru');
  await drawInApp(<LanguagePicker language="en" languages={SUPPORTED_APP_LANGUAGES} onChange={onChange} />);
  fireEvent.press(screen.getByLabelText('Language · English'));
  fireEvent.press(screen.getByLabelText('Русский'));
  await act(async () => fireEvent.press(screen.getByText('Done')));
  expect(screen.getByText('Could not save the language. Choose it again.')).toBeTruthy();
  await act(async () => fireEvent.press(screen.getByText('Done')));
  expect(onChange.mock.calls).toEqual([['ru'], ['ru']]);
  expect(screen.queryByText('Done')).toBeNull();
});

test('leaving the app closes the chooser', async () => {
  await drawInApp(<LanguagePicker language="en" languages={SUPPORTED_APP_LANGUAGES} onChange={jest.fn()} />);
  fireEvent.press(screen.getByLabelText('Language · English'));
  expect(screen.getByText('Done')).toBeTruthy();
  await act(async () => phone.background());
  expect(screen.queryByText('Done')).toBeNull();
});
