import { type FollowZoomBand, resolveActiveNavigationFollowZoom } from './motion_timing';

test.each<[FollowZoomBand, number | null, FollowZoomBand, number]>([
  ['normal', 181, 'normal', 17.5],
  ['normal', 180, 'near', 18],
  ['near', 200, 'near', 18],
  ['near', 81, 'near', 18],
  ['near', 80, 'very_near', 18.7],
  ['very_near', 95, 'very_near', 18.7],
  ['very_near', 190, 'normal', 17.5],
  ['very_near', -1, 'normal', 17.5],
  ['very_near', null, 'normal', 17.5],
])('from the band %s, a turn %s m ahead gives %s', (currentBand, closestAheadMeters, band, zoomLevel) => {
  expect(resolveActiveNavigationFollowZoom({ currentBand, closestAheadMeters })).toEqual({ band, zoomLevel });
});
