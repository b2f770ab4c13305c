/*
 * Checks that a save sends the revision that was read and the turned value, and that afterwards
 * the switch shows the server's answer or, if the save failed, the value read before.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { drawInApp } from '../../../../test_kit/render';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import type { Storefront } from '../store/storefront_store';
import { CourierPickingPermission } from './courier_picking_permission';

const record = { business_id: 'shop', point_id: 'stall', revision: 3, allowed: false, schema_ready: true };

test.each([
  ['a save is shown as the server answers it', () => Promise.resolve({ ...record, revision: 4, allowed: true }), true],
  ['a failed save leaves what was read', () => Promise.reject(new Error('refused')), false],
])('%s', async (_, answer, allowed) => {
  const setCourierPickingPermission = jest.fn(answer);
  const api = { courierPickingPermission: async () => record, setCourierPickingPermission } as unknown as KelvoAPI;
  // A rejected save ends as false instead of throwing, so the component goes on to clear the turn.
  const command: Storefront['command'] = (work, followUp) =>
    work()
      .then(followUp)
      .then(Boolean, () => false);
  await drawInApp(
    <CourierPickingPermission
      api={api}
      business="shop"
      point="stall"
      disabled={false}
      command={command}
      language="en"
      t={(key) => key}
    />,
  );
  const save = await screen.findByRole('button', { name: 'kelvo.save', disabled: true });
  const toggle = screen.getByLabelText('Allow courier collection at this point');
  fireEvent(toggle, 'valueChange', true);
  fireEvent.press(save);
  // The record was read with allowed false at revision 3, so one turn must send true against 3.
  expect(setCourierPickingPermission).toHaveBeenCalledWith(
    'shop',
    'stall',
    expect.objectContaining({ expected_revision: 3, allowed: true }),
  );
  // Save is enabled while a turn is pending, so its being disabled again shows that the save has
  // ended.
  await waitFor(() => expect(save).toBeDisabled());
  expect(toggle).toHaveProp('on', allowed);
});
