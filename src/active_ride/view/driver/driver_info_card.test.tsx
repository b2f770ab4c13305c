/*
 * Checks how a ride record becomes driver info and how the driver card behaves when a photo can't
 * be loaded. The table feeds partial records through the same reader that the app uses and
 * compares just the fields that each row names. The last test draws the card and follows the photo
 * from the small picture to the viewer and on to the fallback initial.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { Image } from 'react-native';
import { getApiBaseUrl } from '../../../core_api/core_client';
import { drawInApp } from '../../../test_kit/render';
import { driverInfoFromRide, isDriverKnown } from './driver_info';
import { DriverInfoCard } from './driver_info_card';

/**
 * The base is an accepted ride with a driver, without which the reader would show nothing. The
 * row's fields are spread last, so a row can replace even the status.
 */
const infoOf = (fields: object) => driverInfoFromRide({ status: 'accepted', driver_id: 'd1', ...fields });

test.each<[string, object, object]>([
  ['only the first name', { driver_snapshot: { full_name: '  Daler   Rahimov ' } }, { fullName: 'Daler' }],
  [
    'nothing of a driver who was only offered the ride',
    { status: 'matching', driver_snapshot: { full_name: 'Daler' }, plate: '1' },
    { fullName: '—', plateNumber: null },
  ],
  [
    'the flat fields',
    { driver_name: 'Elena B', driver_rating: '4.5', driver_completed_trips: 0, vehicle_make: 'Kia', plate: ' 77 ' },
    { fullName: 'Elena', rating: 4.5, completedTrips: 0, vehicleMake: 'Kia', plateNumber: '77' },
  ],
  ['no other plate in place of a blank one', { vehicle: { plate_number: '' }, plate: '77' }, { plateNumber: null }],
  [
    'nothing that is no figure or photo',
    { driver: { rating: 'abc', completed_trips_total: 12.5, avatar_url: 'none' } },
    { rating: 0, completedTrips: null, avatarUrl: null },
  ],
  [
    "a photo on the API's origin",
    { driver_avatar_url: 'media/d1.jpg' },
    { avatarUrl: new URL('/media/d1.jpg', getApiBaseUrl()).href },
  ],
])('the driver record has %s', (_, fields, expected) => expect(infoOf(fields)).toMatchObject(expected));

// A value that merely marks an absence mustn't count as a contact or a car, whereas a real plate
// alone makes the driver known.
test('placeholders make no known driver', () => {
  expect(isDriverKnown(infoOf({ driver_phone: 'NULL', plate: 'вЂ”', vehicle_make: '-' }))).toBe(false);
  expect(isDriverKnown(infoOf({ plate: '77' }))).toBe(true);
});

test('a photo that fails closes its viewer and leaves the initial', async () => {
  const driver = infoOf({ driver: { full_name: 'daler', rating: 4.86, avatar_url: 'https://photos.test/d1.jpg' } });
  // The panel height fixes the size of the large photo: 230 - 40 = 190, which lies between the
  // limits of 160 and 240.
  await drawInApp(<DriverInfoCard driver={driver} bottomPanelHeightPx={230} />);
  expect(screen.getByText('★ 4.9')).toBeTruthy();
  fireEvent.press(screen.getByRole('button', { name: 'Open driver photo' }));
  // The large picture is found inside the close button because the whole viewer is that button.
  const large = screen.getByRole('button', { name: 'Close driver photo' }).findByType(Image);
  expect(large.props.style).toMatchObject({ width: 190 });
  fireEvent(large, 'error');
  // The failure takes away the viewer and the small photo's button together, since the fallback
  // offers nothing to press.
  expect(screen.queryAllByRole('button')).toEqual([]);
  // The initial is hidden from screen readers, so the query has to ask for hidden elements. It is
  // upper case although the name is "daler".
  expect(screen.getByText('D', { includeHiddenElements: true })).toBeTruthy();
});
