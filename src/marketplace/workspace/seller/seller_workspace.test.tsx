/*
 * Drives the seller workspace as a user would, by pressing and reading what is on the screen,
 * against a local service started once for all the tests here. Faults are staged through the
 * service's switches, which refuse a request or drop its reply, and the tests then follow the way
 * back to a settled page. The tests also cover unsaved changes, an employee's limits, the first
 * choice of a business and a newcomer's start. The service is shared, so what a test changes in it
 * can reach those after it.
 */
import '../../../test_kit/marketplace_edition';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { Text } from 'react-native';
import { BAHOR } from '../../../../local_service/marketplace/business/businesses';
import type { LocalService } from '../../../../local_service/server';
import * as dialogs from '../../../platform/dialogs';
import { phone } from '../../../test_kit/phone';
import { drawSeller } from '../../../test_kit/seller';
import { startTestService } from '../../../test_kit/service';
import { atRest, press, road, see, tick, usable } from '../../../test_kit/shop_page';
import { customerKelvo } from '../../runtime/owner';
import type { SellerWorkspace } from './seller_workspace';
import type { SellerTab } from './store/seller_state';

type SyncProps = ComponentProps<NonNullable<ComponentProps<typeof SellerWorkspace>['SellerSync']>>;

/**
 * Stands in for the host's part: it shows the business it was given, and a press on it reports
 * that access was denied.
 */
const SellerSync = ({ business, denied }: SyncProps) => (
  <Text role="button" onPress={denied}>
    {business}
  </Text>
);

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

road('the bottom bar leaves no unsaved listing behind, and the host may take the business away', async () => {
  const onBack = jest.fn();
  await drawSeller(service, {
    initialBusinessId: BAHOR.id,
    initialPointId: BAHOR.pointIds[0],
    onBack,
    SellerSync,
  });
  await press('Add product');
  await press('Add by name');
  // An open, unsaved listing has to hold this press back; the same press goes through once the
  // changes are discarded.
  await press('Today', 'tab');
  await see(/Save or explicitly discard/);
  expect(onBack).not.toHaveBeenCalled();
  await press('Discard changes');
  await press('Today', 'tab');
  await waitFor(() => expect(onBack).toHaveBeenCalledTimes(1));

  await press(BAHOR.id);
  await see('These details are not accessible.');
  expect(screen.queryByText(BAHOR.id)).toBeNull();
});

road('a newcomer without a business finds the way to a first one, also after leaving its form', async () => {
  await drawSeller(service, { as: 'newcomer' });
  await press('Create own Business');
  await see('Business description');
  await press('Back');
  await see('Nothing to show yet');
});

road('a business whose creation got no answer opens once its wait is closed, in place of its form', async () => {
  // Answers the next alert at once by pressing its last button, as no real dialog can be pressed
  // in the test.
  jest.spyOn(dialogs, 'showAlert').mockImplementationOnce((_, __, buttons) => void buttons?.at(-1)?.onPress?.());
  await drawSeller(service, { as: 'newcomer', initialSellerTab: 'businessForm' });
  await press(/^Market/, 'combobox');
  await waitFor(() => fireEvent.press(screen.getAllByRole('radio')[0] as never));
  fireEvent.changeText(screen.getByLabelText('Business name'), 'Sweet melons');
  // The business is created, but the answer never reaches the app, which therefore has to wait
  // without knowing the outcome.
  service.world.switches.add({ match: 'POST /api/kelvo/businesses', dropReply: true });
  await press('Create own Business');
  await press('Close wait');
  // The form must go, or the same business could be sent a second time.
  await waitFor(() => expect(screen.queryAllByLabelText('Business name').length).toBe(0));
  await see('Sweet melons');
});

test.each<[SellerTab, string]>([
  ['staff', '/members'],
  ['partnerOnboarding', '/onboarding'],
  ['unplacedOffers', '/markets'],
  ['myVenue', '/venue-workspace'],
  ['marketPlace', '/market-place-requests'],
  ['profileDrafts', '/profile-drafts'],
  ['marketLocation', '/market-participations'],
  ['preferredZemra', '/preferred-zemra'],
  ['seller', '/offers'],
])('a lost read on the page %s is told as such, with no empty list, and a press reads again', async (tab, path) => {
  const { switches } = service.world;
  // The refusal is set for up to 50 matching reads, so that repeated attempts at opening the page
  // still meet it.
  switches.add({ match: `GET *${path}`, times: 50, refuse: { status: 500 } });
  await drawSeller(service, {
    initialSellerTab: tab,
    initialBusinessId: BAHOR.id,
    initialPointId: BAHOR.pointIds[0],
  });
  await see(/^Could not update/);
  // An empty-list text would tell the person that there is nothing, when in truth nothing could be
  // read.
  expect(screen.queryAllByText(/requirement needs review|^Nothing to show|^No employees/)).toEqual([]);
  // This first press still meets the refusal; only after it are the switches cleared.
  await press('Refresh current state');
  switches.clear();
  // More than one part of a page may have failed, so each round presses every refresh button still
  // shown, until no failure text is left.
  await waitFor(() => {
    for (const button of screen.queryAllByText('Refresh current state')) fireEvent.press(button);
    expect(screen.queryAllByText(/^Could not update/)).toEqual([]);
  });
});

road('an employee reads the hours of a point, and is offered no correction that the service would refuse', async () => {
  const [initialPointId] = BAHOR.pointIds;
  await drawSeller(service, {
    as: 'preparer',
    initialBusinessId: BAHOR.id,
    initialPointId,
    initialSellerTab: 'myVenue',
  });
  await press('Operating arrangements');
  await see('Operating hours');
  // The page must be open before the absence is tested, which is why the hours are awaited first.
  expect(screen.queryAllByText(/^(Edit point|Submit proposal)$/).length).toBe(0);
});

road('a touched way of payment can be dropped where it was touched, and the page be left', async () => {
  const [initialPointId] = BAHOR.pointIds;
  await drawSeller(service, { initialBusinessId: BAHOR.id, initialPointId, initialSellerTab: 'myVenue' });
  await press('Payment methods');
  // One tick is enough to make the page hold unsaved changes, so the first Back is stopped and the
  // second goes through.
  await tick(/pickup$/);
  await press('Back');
  await see(/Save or explicitly discard/);
  await press('Discard changes');
  await press('Back');
  await see('View as buyer');
});

road('an owner for whom no business is chosen yet is asked to choose', async () => {
  await drawSeller(service);
  // The same button serves twice: first it leads to the businesses, then to the points of the one
  // chosen.
  await press('Choose point');
  await press('Bahor', 'radio');
  await press('Choose point');
  await press('A-1', 'radio');
  await usable('Add product');
});

road("a lost reply on a point's page is offered one check", async () => {
  const [initialPointId] = BAHOR.pointIds;
  await drawSeller(service, { initialBusinessId: BAHOR.id, initialPointId, initialSellerTab: 'partnerOnboarding' });
  // The write reaches the service without its answer coming back, which is what brings up the
  // check.
  service.world.switches.add({ match: 'PUT */onboarding/steps/*', dropReply: true });
  await press('Save and continue');
  await usable('Check');
  // The workspace reads again, and learns of the write too.
  const request = jest.spyOn(customerKelvo().runtime, 'request');
  // Going to the background and returning makes the workspace read anew. The wait below for the
  // trading points proves that this read was really asked for.
  act(() => phone.app.background());
  act(() => phone.app.foreground());
  await waitFor(() => expect(request.mock.calls.flat()).toContain(`/businesses/${BAHOR.id}/trading-points`));
  await atRest();
  await usable('Check');
  // Both the page and the workspace know of the unsettled write by now, yet the person must see a
  // single button for it.
  expect(screen.getAllByRole('button', { name: 'Check' })).toHaveLength(1);
});
