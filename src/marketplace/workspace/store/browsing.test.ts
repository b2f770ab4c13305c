/*
 * Checks where a buyer lands at the start and which page a reopened catalogue shows. Each test
 * builds a workspace over a test bench whose API mock answers city searches, stores a place if the
 * case needs one, runs the store functions and compares the resulting state.
 */
import { resolveCommerceRegion } from '../../../localisation/commerce_coverage';
import { idOf, noConnection, runtimeBench } from '../../../test_kit/marketplace';
import type { CatalogueView } from '../../discovery/catalogue/catalogue_view';
import { catalogueViewKey } from '../../discovery/catalogue/offers_query';
import type { KelvoOwner } from '../../runtime/owner';
import { choosePlace, restoreBrowsing } from './browsing';
import { createWorkspace } from './create_workspace';
import { keepCatalogueView, openCatalogue } from './shopping_actions';

const DUSHANBE = { id: idOf(1), country_code: 'TJ', city_code: 'dushanbe' };
const MOSCOW = { id: idOf(2), country_code: 'RU', city_code: 'moscow' };
const inDushanbe = { country: 'TJ', city: DUSHANBE.id };
/**
 * Names a region and no city, so the cases that use it also check that the region alone leads to
 * the served city.
 */
const oblast = { country: 'RU', region: 'MOS' };

function start() {
  const { runtime, api, answer } = runtimeBench();
  // Answers by the searched city code, as readCities sends it in q, so a search finds at most one
  // of the two cities.
  answer.mockImplementation(async ({ params }) => [DUSHANBE, MOSCOW].filter(({ city_code }) => city_code === params.q));
  return { runtime, answer, workspace: createWorkspace({ runtime, api } as KelvoOwner) };
}

// The columns are the stored place, the hint, whether the server answers, and the expected country
// and city. In the row with UZ the stored country is passed over and RU comes from the hint. The
// hint's city isn't used all the same, because a guess needs a buyer with no stored country, so
// the city stays null.
test.each([
  ['the stored city wins over the hint', inDushanbe, oblast, true, 'TJ', DUSHANBE.id],
  ['the stored city holds without a connection', inDushanbe, oblast, false, 'TJ', DUSHANBE.id],
  ['a stored city that isn’t listed any more is asked for', { country: 'TJ', city: idOf(9) }, {}, true, 'TJ', null],
  ['a stored country that isn’t served leaves the hint’s', { country: 'UZ', city: idOf(9) }, oblast, true, 'RU', null],
  ['a newcomer in the oblast shops in Moscow', null, oblast, true, 'RU', MOSCOW.id],
  ['a newcomer without a connection is asked', null, oblast, false, 'RU', null],
  ['a newcomer in a town that isn’t served is asked', null, { country: 'TJ', city: 'Kulob' }, true, 'TJ', null],
  ['a newcomer abroad is asked for the country too', null, { country: 'US' }, true, '', null],
])('%s', async (_, stored, place, isOnline, country_code, city_id) => {
  const { runtime, answer, workspace } = start();
  if (stored) await runtime.saveBuyerBrowsing(stored);
  // Makes the city request fail; restoreBrowsing catches that and keeps what it had set before
  // asking.
  if (!isOnline) answer.mockRejectedValue(noConnection());
  await restoreBrowsing(workspace, resolveCommerceRegion(place), () => true);
  // The buyer is asked for a city exactly when none was found, and restored turns true even when
  // the server couldn't be reached.
  expect(workspace.get()).toMatchObject({ country_code, city_id, choosingCity: city_id === null, restored: true });
});

test('the page shows while the server is asked, and a city chosen meanwhile stays and is stored', async () => {
  const { runtime, answer, workspace } = start();
  await runtime.saveBuyerBrowsing({ ...inDushanbe, infoSeen: true });
  let shown = {};
  // Runs in the middle of the city request. The snapshot shows what was on screen before the
  // answer, and choosePlace raises manualEpoch, so the Dushanbe that is returned afterwards must
  // be dropped.
  answer.mockImplementationOnce(async () => {
    shown = workspace.get();
    choosePlace(workspace, 'RU', MOSCOW);
    return [DUSHANBE];
  });
  expect(await restoreBrowsing(workspace, null, () => true)).toBe(true);
  expect(shown).toMatchObject({ restored: true, city_id: DUSHANBE.id });
  expect(workspace.get()).toMatchObject({ country_code: 'RU', city_id: MOSCOW.id });
  // choosePlace saves only country and city, so infoSeen has to survive from the earlier save.
  expect(await runtime.loadBuyerBrowsing()).toEqual({ country: 'RU', city: MOSCOW.id, infoSeen: true });
});

test('a market that is opened anew begins at its first page, with the search that was left in it', () => {
  const { workspace } = start();
  const { session } = workspace.get();
  const market = { kind: 'VENUE', country: 'TJ', city: DUSHANBE.id, venue: idOf(3) } as const;
  // Must be built from the same scope, actor and generation that openCatalogue uses, or the kept
  // view wouldn't be recognised.
  const scopeKey = catalogueViewKey(market, session.actor, session.generation);
  const left = { scopeKey, query: 'rice', cursor: 'second', sourceView: { kind: 'ALL', cursor: 'second' } };
  keepCatalogueView(workspace, left as CatalogueView);
  openCatalogue(workspace, market);
  // The array must match in length too: the view is replaced in its place, not joined by a second
  // one.
  expect(workspace.get().catalogueViews).toMatchObject([
    { query: 'rice', cursor: null, sourceView: { kind: 'ALL', cursor: null } },
  ]);
});
