/*
 * Checks, through the screen's own flows, that the other ways to a stop reach the map as a path
 * and a label. The bench brings the state there first; only then is the map rendered and the data
 * given to its sources looked at.
 */
import type { FeatureCollection } from 'geojson';
import { at, homeScreenBench } from '../../../test_kit/home_screen';
import { drawInApp } from '../../../test_kit/render';
import { startAddStop } from '../flows/stop';
import { summaryReady } from '../selectors';
import { CurrentHome } from './home_context';
import { HomeMap } from './home_map';

const mockSources = new Map<string, FeatureCollection>();
jest.mock('../../../platform/map', () => ({
  ...jest.requireActual('../../../platform/map'),
  // Keeps the latest data under each source id and returns undefined, so the layers inside a
  // source aren't rendered.
  MapSource: ({ id, data }: { id: string; data: FeatureCollection }) => void mockSources.set(id, data),
}));

const bench = homeScreenBench();

// Only the server names other ways, and only between two points: a priced session and the phone's engine have none.
test('the other ways to a stop are drawn, each with its time and distance', async () => {
  const screen = await bench.open();
  await screen.confirmPickup();
  await screen.reaches((s) => summaryReady(s) && s.confirmedPickup && s.initialPickupAdopted);
  startAddStop(screen.home);
  await screen.drag(at(450, -250));
  await screen.reaches((s) => s.previewRoute && !s.liveRouteLoading);
  screen.close();

  await drawInApp(
    <CurrentHome value={screen.home}>
      <HomeMap mapStyle="none" />
    </CurrentHome>,
  );
  const drawn = mockSources.get('preview-route-alternatives')?.features.map(({ properties }) => properties);
  // Only the first two features are compared, so further alternatives don't matter.
  expect(drawn?.slice(0, 2)).toEqual([
    { kind: 'path' },
    { kind: 'label', label: expect.stringMatching(/^≈ \d+ min · [\d.]+ mi$/) },
  ]);
});
