/*
 * Draws the workspace with its checkout open over a local service, has one write refused, and
 * counts the scrolls to the top.
 */
import '../../../test_kit/marketplace_edition';
import { act, screen } from '@testing-library/react-native';
import { ScrollView } from 'react-native';
import { phone } from '../../../test_kit/phone';
import { startTestService } from '../../../test_kit/service';
import { atRest, road, see } from '../../../test_kit/shop_page';
import { shopper } from '../../../test_kit/shopping';
import { drawWorkspace, signInBuyer } from '../../../test_kit/workspace';

road('a refused press brings the checkout to its top once, not again at each return to the app', async () => {
  const service = await startTestService();
  const buyer = await shopper(service);
  await buyer.add(buyer.sell('apples', '12.35'), '1');
  await signInBuyer(buyer.phone);
  // The page counts a failure as the checkout's own only while that step is open, so both the tab
  // and the step are set.
  const workspace = await drawWorkspace({ tab: 'basket', checkout: true });
  await atRest();
  const { scrollTo } = screen.UNSAFE_getByType(ScrollView).instance;
  // Scrolls without animation are left out of the count.
  const toTop = () => scrollTo.mock.calls.filter(([to]: [{ animated: boolean }]) => to.animated).length;
  const refusal = { isAxiosError: true, response: { status: 409, data: { detail: 'OFFER_SOLD_OUT' } } };
  // Goes straight through the workspace's `run`, so no button has to be found and pressed for the
  // refusal.
  await act(() => workspace.run(() => Promise.reject(Object.assign(new Error('Refused'), refusal))));
  await see(/^A current requirement needs review/);
  expect(toTop()).toBe(1);
  act(() => phone.app.background());
  act(() => phone.app.foreground());
  await atRest();
  await see(/^A current requirement needs review/);
  expect(toTop()).toBe(1);
  await service.close();
});
