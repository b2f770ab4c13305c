import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { ReactNode, Ref } from 'react';
import { reverseGeocode } from '../../../map_clients/geocoding';
import type { MapRegion, MapViewProps } from '../../../platform/map.types';
import { BuyerAddressMapPicker } from './address_map_picker';
import { CommerceMap } from './commerce_map';
import type { CommerceMapProps } from './commerce_map_props';

const mockCamera = { setCamera: jest.fn(), fitBounds: jest.fn() };
let mockMap: MapViewProps;
let mockStart: unknown;
jest.mock('../../../platform/map', () => ({
  ...jest.requireActual('../../../platform/map'),
  MapView(props: MapViewProps): ReactNode {
    mockMap = props;
    return props.children;
  },
  MapCamera({ ref, initial }: { ref: Ref<unknown>; initial: unknown }) {
    mockStart = initial;
    require('react').useImperativeHandle(ref, () => mockCamera);
    return null;
  },
}));
jest.mock('../../../map_clients/style/use_offline_map_style', () => ({
  useOfflineVectorMapPackStyleUrl: () => ({ ready: true, styleURL: 'style.json' }),
}));
jest.mock('../../../map_clients/geocoding');
let mockWhereabouts: object = { status: 'blocked', context: null };
jest.mock('../../../app_context/mobile_app_context_provider', () => ({ useMobileAppContext: () => mockWhereabouts }));

const t = (key: string) => key;
beforeEach(() => {
  jest.clearAllMocks();
  mockWhereabouts = { status: 'blocked', context: null };
});

describe('the commerce map', () => {
  const venue = (lon: number) => ({ venue_id: `at ${lon}`, position: { lat: 38, lon } });
  const map = (props: Partial<CommerceMapProps>) => (
    <CommerceMap country="TJ" t={t} venues={[venue(68), venue(69)]} {...props} />
  );
  const eastEdges = () => mockCamera.fitBounds.mock.calls.map(([northEast]) => northEast[0]);
  function draw(props: Partial<CommerceMapProps>) {
    const { rerender } = render(map(props));
    act(() => mockMap.onDidFinishLoadingMap?.());
    return (changed: Partial<CommerceMapProps>) => rerender(map({ ...props, ...changed }));
  }

  test('is fitted again only when a point has really changed', () => {
    const change = draw({});
    change({ venues: [venue(69), venue(68)] });
    change({ venues: [venue(68), venue(70)] });
    change({ selected: 'at 68' });
    expect(eastEdges()).toEqual([69, 70]);
    expect(mockCamera.setCamera.mock.calls).toEqual([[{ center: [68, 38], zoom: 15 }]]);
  });

  test('frames the courier once, and then leaves a kept viewport alone', () => {
    const courier = (lon: number) => ({ status: 'CURRENT', position: { lat: 38, lon } });
    const change = draw({ preserveReadViewport: true, viewportBinding: 'order', courier: courier(71) });
    change({ courier: courier(72), venues: [venue(60), venue(61)] });
    change({ viewportBinding: 'other order', courier: { ...courier(73), status: 'STALE' } });
    expect(eastEdges()).toEqual([71, 69]);
  });
});

test.each([
  ['an empty street is filled', '', [{ address: 'Rudaki 12' }]],
  ['a street typed meanwhile stays', 'My own', []],
])('a tap on the address map gives the point; %s', async (_name, typed, filled) => {
  let answer = (_street: string) => {};
  jest.mocked(reverseGeocode).mockReturnValue(
    new Promise((found) => {
      answer = found;
    }),
  );
  const onDraftPoint = jest.fn();
  const picker = (value: object) => (
    <BuyerAddressMapPicker
      t={t}
      onDraftPoint={onDraftPoint}
      value={{ country_code: 'TJ', ...value }}
      streetCameWithPin
    />
  );
  const { rerender } = render(picker({ lat: '38.5', lon: '68.7', street_or_area: 'Old street' }));
  act(() => mockMap.onPress?.({ coordinate: [69.2787654, 38.5598123] }));
  const point = { lat: '38.559812', lon: '69.278765' };
  rerender(picker({ ...point, street_or_area: typed }));
  await act(async () => answer(' Rudaki 12 '));
  expect(onDraftPoint.mock.calls.flat()).toEqual([{ address: '' }, ...filled].map((draft) => ({ ...point, ...draft })));
});

test('a street that was typed before the map was touched stays, and is not looked up', async () => {
  const onDraftPoint = jest.fn();
  render(
    <BuyerAddressMapPicker
      t={t}
      onDraftPoint={onDraftPoint}
      value={{ country_code: 'TJ', street_or_area: 'Somoni' }}
    />,
  );
  await act(async () => mockMap.onPress?.({ coordinate: [68.7, 38.5] }));
  expect(onDraftPoint.mock.calls).toEqual([[{ lat: '38.500000', lon: '68.700000' }]]);
  expect(reverseGeocode).not.toHaveBeenCalled();
});

test.each([
  ['typed before the first tap', { street_or_area: 'Somoni' }, null, 'Somoni'],
  ['typed after it', {}, 'Somoni', 'Somoni'],
  ['stored with its pin, and changed', { lat: '38.5', lon: '68.7', street_or_area: 'Old' }, 'Old 5', 'Old 5'],
  ['typed before the form was opened again', { lat: '38.5', lon: '68.7', street_or_area: 'Somoni' }, null, 'Somoni'],
  ['stored with its pin', { lat: '38.5', lon: '68.7', street_or_area: 'Old' }, null, 'Street at 68.900000'],
  ['looked up', {}, null, 'Street at 68.900000'],
])('when the pin is corrected, a street that was %s follows it or stays', async (_origin, stored, typed, street) => {
  let answer = () => {};
  jest.mocked(reverseGeocode).mockImplementation(
    (_lat, lon) =>
      new Promise((found) => {
        answer = () => found(`Street at ${lon}`);
      }),
  );
  let value = { country_code: 'TJ', street_or_area: '', ...stored };
  const picker = () => (
    <BuyerAddressMapPicker
      t={t}
      value={value}
      streetCameWithPin={value.street_or_area === 'Old'}
      onDraftPoint={({ lat, lon, address = value.street_or_area }) => change({ lat, lon, street_or_area: address })}
    />
  );
  const { rerender } = render(picker());
  function change(fields: object): void {
    value = { ...value, ...fields };
    rerender(picker());
  }
  async function tap(lon: number) {
    await act(async () => mockMap.onPress?.({ coordinate: [lon, 38.5] }));
    await act(async () => answer());
  }
  if (!('lat' in stored)) await tap(68.8);
  if (typed) act(() => change({ street_or_area: typed }));
  await tap(68.9);
  expect(value).toMatchObject({ lon: '68.900000', street_or_area: street });
});

const city = { country_code: 'TJ', city_id: 'dushanbe' };
const inDushanbe = (accuracy: number) => ({
  status: 'ready',
  context: { ...city, context_resolution: 'gps' },
  freshCountryCode: 'TJ',
  resolvedLocation: { latitude: 38.5, longitude: 68.7, accuracy },
});

test("a new address begins where the phone stands, also while the city's venues are being read", async () => {
  mockWhereabouts = inDushanbe(20);
  jest.mocked(reverseGeocode).mockResolvedValue('');
  const onDraftPoint = jest.fn();
  render(<BuyerAddressMapPicker t={t} onDraftPoint={onDraftPoint} value={city} venues={null} />);
  await act(async () => mockMap.onDidFinishLoadingMap?.());
  expect(mockCamera.setCamera).toHaveBeenCalledWith({ center: [68.7, 38.5], zoom: 16 });
  expect(onDraftPoint).toHaveBeenCalledWith({ lat: '38.500000', lon: '68.700000', address: '', isGuess: true });
});

const activate = { nativeEvent: { actionName: 'activate' } };

test('a place that is known only roughly takes a new address there, and gives it a pin only when asked', async () => {
  mockWhereabouts = inDushanbe(51);
  jest.mocked(reverseGeocode).mockResolvedValue('');
  const onDraftPoint = jest.fn();
  const market = { venue_id: 'market', position: { lat: 38.6, lon: 68.8 } };
  render(<BuyerAddressMapPicker t={t} onDraftPoint={onDraftPoint} value={city} venues={[market]} />);
  await act(async () => mockMap.onDidFinishLoadingMap?.());
  expect(mockStart).toEqual({ center: [68.7, 38.5], zoom: 16 });
  expect(onDraftPoint).not.toHaveBeenCalled();
  await act(async () => fireEvent(screen.getByLabelText('mapPicker.selectLocation'), 'accessibilityAction', activate));
  expect(onDraftPoint).toHaveBeenCalledWith({ lat: '38.500000', lon: '68.700000', address: '' });
});

test.each([
  ['once while its place is rough, and again with the pin', false, [68.7, 68.72], ['68.720000']],
  ['but not away from where a finger has moved it', true, [], []],
])('the map goes to a phone that is found later, %s', async (_name, isMoved, centres, pins) => {
  jest.mocked(reverseGeocode).mockResolvedValue('');
  const onDraftPoint = jest.fn();
  const picker = () => <BuyerAddressMapPicker t={t} onDraftPoint={onDraftPoint} value={{ ...city }} venues={[]} />;
  const { rerender } = render(picker());
  await act(async () => mockMap.onDidFinishLoadingMap?.());
  mockMap.onRegionWillChange?.({ isUserInteraction: isMoved } as MapRegion);
  for (const [accuracy, longitude] of [
    [300, 68.7],
    [300, 68.71],
    [20, 68.72],
  ] as const) {
    const found = inDushanbe(accuracy);
    mockWhereabouts = { ...found, resolvedLocation: { ...found.resolvedLocation, longitude } };
    await act(async () => rerender(picker()));
  }
  expect(mockCamera.setCamera.mock.calls.map(([{ center }]) => center[0])).toEqual(centres);
  expect(onDraftPoint.mock.calls.map(([{ lon }]) => lon)).toEqual(pins);
});

test("who doesn't see the map gives a corrected street its pin where the phone stands", async () => {
  mockWhereabouts = inDushanbe(20);
  const onDraftPoint = jest.fn();
  render(<BuyerAddressMapPicker t={t} onDraftPoint={onDraftPoint} value={{ ...city, street_or_area: 'Somoni' }} />);
  await act(async () => mockMap.onDidFinishLoadingMap?.());
  expect(onDraftPoint).not.toHaveBeenCalled();
  await act(async () => fireEvent(screen.getByLabelText('mapPicker.selectLocation'), 'accessibilityAction', activate));
  expect(onDraftPoint.mock.calls).toEqual([[{ lat: '38.500000', lon: '68.700000' }]]);
});
