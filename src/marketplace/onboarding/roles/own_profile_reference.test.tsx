/*
 * Checks the share button through one failing attempt: a second press during sharing, the
 * failure's notice, and a change of actor that removes it.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import * as share from '../../../platform/share';
import { ACTOR } from '../../../test_kit/marketplace';
import { OwnProfileReference } from './own_profile_reference';

test('the reference is shared once at a time, and a failure shows only to whom it happened', async () => {
  let fail = (_why: Error) => {};
  // The promise stays pending until `fail` is called, so the second press falls within the first
  // share.
  const sheet = jest.spyOn(share, 'shareText').mockReturnValue(
    new Promise((_shared, failed) => {
      fail = failed;
    }),
  );
  const control = (actor: string) => <OwnProfileReference actor={actor} enabled t={(key) => key} />;
  // The id goes in as upper case, and the shared message must hold ACTOR as it is.
  await render(control(ACTOR.toUpperCase()));
  await fireEvent.press(screen.getByRole('button'));
  await fireEvent.press(screen.getByRole('button'));
  expect(sheet.mock.calls).toEqual([[{ message: `orva-profile:${ACTOR}` }]]);
  await act(async () => fail(new Error('no sheet')));
  expect(screen.getByText('kelvo.business.profileShareFailed')).toBeTruthy();
  // The new actor is no valid id, so the button must also be disabled.
  await screen.rerender(control('no uuid'));
  expect(screen.queryByText('kelvo.business.profileShareFailed')).toBeNull();
  expect(screen.getByRole('button')).toBeDisabled();
});
