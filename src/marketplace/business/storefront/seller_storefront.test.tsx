/*
 * Runs the seller's page against a local test service to check that sending the app to the
 * background and back disturbs neither an open editor nor the scroll position. The service's
 * switches hold or refuse chosen requests, so a test decides when and how a reply lands. Both
 * tests begin by opening a listing for editing and end by closing the service.
 */
import '../../../test_kit/marketplace_edition';
import { act, screen } from '@testing-library/react-native';
import { ScrollView } from 'react-native';
import { BAHOR } from '../../../../local_service/marketplace/business/businesses';
import { phone } from '../../../test_kit/phone';
import { drawSeller } from '../../../test_kit/seller';
import { startTestService } from '../../../test_kit/service';
import { atRest, press, road, see, usable } from '../../../test_kit/shop_page';

road('leaving the app during an automatic read keeps the open product', async () => {
  const service = await startTestService();
  await drawSeller(service, { initialBusinessId: BAHOR.id, initialPointId: BAHOR.pointIds[0] });
  await press(/^Edit · /);
  await usable('Back to my listings');
  const list = service.world.switches.hold({ match: `GET /api/kelvo/businesses/${BAHOR.id}/offers` });
  act(() => phone.app.background());
  act(() => phone.app.foreground());
  await list.arrived;
  act(() => phone.app.background());
  list.release();
  // Gives the released reply time to be handled while the app is still in the background, where it
  // must not be taken for lost access.
  await new Promise((done) => setTimeout(done, 100));
  expect(screen.queryByText(/^Access changed/)).toBeNull();
  act(() => phone.app.foreground());
  await atRest();
  await see('Back to my listings');
  await service.close();
});

road('a refused publication says what the product lacks, and brings that into sight once', async () => {
  const service = await startTestService();
  await drawSeller(service, { initialBusinessId: BAHOR.id, initialPointId: BAHOR.pointIds[0] });
  await press(/^Edit · /);
  const body = { detail: 'FRESHNESS_EXPIRY_SAFETY_STALE' };
  service.world.switches.add({
    match: `POST /api/kelvo/businesses/${BAHOR.id}/offers/*`,
    refuse: { status: 409, body },
  });
  await press('Pause');
  await see('Update expiry and safety information.');
  const { scrollTo } = screen.UNSAFE_getByType(ScrollView).instance;
  // Counted once the notice is in sight, so a further scroll caused by the read on return would
  // raise the number and fail the test.
  const scrolls = scrollTo.mock.calls.length;
  act(() => phone.app.background());
  act(() => phone.app.foreground());
  await atRest();
  await see('Update expiry and safety information.');
  expect(scrollTo).toHaveBeenCalledTimes(scrolls);
  await service.close();
});
