import '../../../test_kit/marketplace_edition';
import { act, screen } from '@testing-library/react-native';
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
  await new Promise((done) => setTimeout(done, 100));
  expect(screen.queryByText(/^Access changed/)).toBeNull();
  act(() => phone.app.foreground());
  await atRest();
  await see('Back to my listings');
  await service.close();
});
