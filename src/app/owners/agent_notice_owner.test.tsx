import { act, screen } from '@testing-library/react-native';
import * as coreClient from '../../core_api/core_client';
import { communicationAPI } from '../../core_api/endpoints/communication_api';
import { drawRoute } from '../../test_kit/render';
import { PassengerAgentNotice } from './agent_notice_owner';

test('a notice goes with the person to whom it was written', async () => {
  jest.spyOn(coreClient, 'initializeAuth').mockResolvedValue('token');
  const last_message = { id: '1', body: 'Finance Agent: +12 Bonus was added.', sender_role: 'agent' };
  const threads = [{ id: 't', subject: 'Finance Agent - Referral Bonus', unread_count: 1, last_message }];
  jest.spyOn(communicationAPI, 'getInbox').mockResolvedValueOnce({ threads } as never);
  await drawRoute('Menu', () => <PassengerAgentNotice enabled />);
  await screen.findByText(/12/);
  await act(async () => coreClient.raiseSignInGeneration());
  expect(screen.queryByText(/12/)).toBeNull();
});
