/*
 * Runs the buyer's receipt page against a started test service and follows one code through issue,
 * hiding, replacement by choice and expiry. The app state is fixed to active and the order is
 * moved to a handoff by hand, so that the page starts with a code it may issue. Time moves only
 * through the service's world clock.
 */
import { render, screen, waitFor } from '@testing-library/react-native';
import { assignCourier } from '../../../../local_service/marketplace/order_life/agreement/couriers';
import type { LocalService } from '../../../../local_service/server';
import { steadyAppState } from '../../../platform/system_dialogs';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { servedBuyer } from '../../../test_kit/served_buyer';
import { startTestService } from '../../../test_kit/service';
import { press, see, usable } from '../../../test_kit/shop_page';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { FinalReceiptWorkspace } from './final_receipt_workspace';

let service: LocalService;
beforeEach(async () => {
  service = await startTestService();
  jest.spyOn(steadyAppState, 'current').mockReturnValue('active');
});
afterEach(() => service.close());

test('a code that has run out is replaced while the courier waits, and an open one by choice', async () => {
  const buyer = await servedBuyer(service);
  const { life } = buyer;
  life.search = { token: 'token', state: 'SEARCHING', chosen: null, fallback: false };
  assignCourier(service.world, life);
  // HANDOFF_PENDING without a confirmation is the one state in which `mayIssue` lets the buyer ask
  // for a code.
  Object.assign(life.assignment ?? {}, { state: 'HANDOFF_PENDING' });
  render(
    <BuyerShoppingContext value="en">
      <FinalReceiptWorkspace
        {...buyer.inputs}
        assignment={life.assignment?.id ?? ''}
        context={1}
        participant="BUYER"
        language="en"
        t={await loadMarketplaceTexts()}
        order={{ id: life.id, current_revision: 1, data: { lines: [] } }}
        onChanged={() => {}}
      />
    </BuyerShoppingContext>,
  );
  // Matches a text made of exactly six digits, and gives undefined while no code is on the screen.
  const digits = () => screen.queryByText(/^\d{6}$/)?.props.children as string | undefined;
  // Passing the earlier code proves that it was replaced and not just shown again.
  const newCode = async (before?: string) => {
    await press('Get receipt code');
    await waitFor(() => expect(digits()).toMatch(/^\d{6}$/));
    expect(digits()).not.toBe(before);
    return digits();
  };

  const first = await newCode();
  await press('Hide code');
  await usable('Show my private code');
  const second = await newCode(first);
  await press('Hide code');

  // Six minutes is 360,000 ms on the service's clock; the next press on show must then be refused.
  service.world.clock.advance(6 * 60_000);
  await press('Show my private code');
  await see(/^Details changed/);
  await waitFor(() => expect(screen.queryByText('Show my private code')).toBeNull());
  await newCode(second);
}, 60_000);
