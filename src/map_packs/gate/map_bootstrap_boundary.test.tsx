import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { files } from '../../platform/files';
import { liveCameraPermission } from '../../platform/live_camera';
import { phone, resetPhone } from '../../test_kit/phone';
import { drawInApp } from '../../test_kit/render';
import { mapInstallActivity } from '../install_activity';
import type { MapBootstrapAdapter } from './map_bootstrap';
import { MapBootstrapBoundary } from './map_bootstrap_boundary';

type Answer = Awaited<ReturnType<MapBootstrapAdapter['read']>>;
const missing: Answer = { available: true, mapReady: false, graphReady: false };
const ready: Answer = { available: true, mapReady: true, graphReady: true };

type Held<T> = { resolve: (value: T) => void; reject: (failure: Error) => void };

/** An adapter whose answers the test gives one by one. */
function heldAdapter() {
  const reads: Held<Answer>[] = [];
  const installs: Held<void>[] = [];
  const hold = <T,>(held: Held<T>[]) => new Promise<T>((resolve, reject) => held.push({ resolve, reject }));
  const adapter: MapBootstrapAdapter = { read: () => hold(reads), install: () => hold(installs) };
  return { adapter, reads, installs };
}

const boundary = (adapter: MapBootstrapAdapter, scope = 'one') => (
  <MapBootstrapBoundary
    country="TJ"
    scope={scope}
    language="en"
    adapter={adapter}
    recovery={(installing) => !installing && <Text>Another town</Text>}
  >
    <Text>The market</Text>
  </MapBootstrapBoundary>
);

const progress = { totalBytesWritten: 3, totalBytesExpectedToWrite: 4 };

beforeEach(resetPhone);

test('what is missing is installed once, and the content shows when the files prove it', async () => {
  const { adapter, reads, installs } = heldAdapter();
  await drawInApp(boundary(adapter));
  await act(async () => reads[0]?.resolve(missing));
  const button = screen.getByText('Download map and directions');
  fireEvent.press(button);
  fireEvent.press(button);
  expect(installs).toHaveLength(1);
  expect(screen.queryByText('Another town')).toBeNull();
  await act(async () => installs[0]?.reject(new Error('not_connected')));
  expect(screen.getByText('Check your connection and try again.')).toBeTruthy();
  jest.spyOn(files, 'freeBytes').mockResolvedValueOnce(900e6);
  fireEvent.press(screen.getByText('Retry loading'));
  await act(async () => installs[1]?.reject(new Error('no_space_left')));
  expect(screen.getByText(/^Check your connection and try again\. The phone is almost full\./)).toBeTruthy();
  fireEvent.press(screen.getByText('Retry loading'));
  await act(async () => installs[2]?.resolve());
  await act(async () => reads[1]?.resolve(ready));
  expect(screen.getByText('The market')).toBeTruthy();
});

test('an answer from before a pause of the app is dropped, and the next check joins the open one', async () => {
  const { adapter, reads } = heldAdapter();
  await drawInApp(boundary(adapter));
  await act(async () => phone.background());
  await act(async () => phone.foreground());
  expect(reads).toHaveLength(1);
  await act(async () => phone.background());
  await act(async () => reads[0]?.resolve(ready));
  expect(screen.queryByText('The market')).toBeNull();
  await act(async () => phone.foreground());
  await act(async () => reads[1]?.resolve(ready));
  expect(screen.getByText('The market')).toBeTruthy();
});

test('an install that others began is shown, and what it brought opens the content', async () => {
  const { adapter, reads } = heldAdapter();
  await drawInApp(boundary(adapter));
  await act(async () => mapInstallActivity.setState({ TJ: { stage: 'map', progress } }));
  await act(async () => reads[0]?.resolve(missing));
  expect(screen.getByText('Map and directions · 75%')).toBeTruthy();
  expect(screen.queryByText('Download map and directions')).toBeNull();
  // Who didn't ask for it needn't wait for its end.
  expect(screen.getByText('Another town')).toBeTruthy();
  await act(async () => mapInstallActivity.setState({ TJ: undefined }));
  await act(async () => reads[1]?.resolve(ready));
  expect(screen.getByText('The market')).toBeTruthy();

  // The next one is for a newer map, and the old one can be used meanwhile.
  await act(async () => mapInstallActivity.setState({ TJ: { stage: 'map', progress } }));
  await act(async () => mapInstallActivity.setState({ TJ: undefined }));
  expect(screen.getByText('The market')).toBeTruthy();
  expect(reads).toHaveLength(2);
});

test('a check that began before the end of an install says nothing of what it brought', async () => {
  const { adapter, reads } = heldAdapter();
  await drawInApp(boundary(adapter));
  await act(async () => mapInstallActivity.setState({ TJ: { stage: 'map', progress } }));
  await act(async () => mapInstallActivity.setState({ TJ: undefined }));
  await act(async () => reads[0]?.resolve(missing));
  expect(screen.queryByText('Download map and directions')).toBeNull();
  await act(async () => reads[1]?.resolve(ready));
  expect(screen.getByText('The market')).toBeTruthy();

  // Nor does one that a return to the open content began.
  await act(async () => phone.background());
  await act(async () => phone.foreground());
  await act(async () => mapInstallActivity.setState({ TJ: { stage: 'map', progress } }));
  await act(async () => mapInstallActivity.setState({ TJ: undefined }));
  await act(async () => reads[2]?.resolve(missing));
  expect(screen.getByText('The market')).toBeTruthy();
});

test('a return to the app takes the content away only when the files are gone', async () => {
  const { adapter, reads } = heldAdapter();
  const leaveAndReturn = async () => {
    await act(async () => phone.background());
    await act(async () => phone.foreground());
  };
  await drawInApp(boundary(adapter));
  await act(async () => reads[0]?.resolve(ready));
  await leaveAndReturn();
  expect(screen.getByText('The market')).toBeTruthy();
  await act(async () => reads[1]?.reject(new Error('not_connected')));
  expect(screen.getByText('The market')).toBeTruthy();
  await leaveAndReturn();
  await act(async () => reads[2]?.resolve(missing));
  expect(screen.queryByText('The market')).toBeNull();
});

test('a permission question of the content doesn’t take the content away', async () => {
  const { adapter, reads } = heldAdapter();
  await drawInApp(boundary(adapter));
  await act(async () => reads[0]?.resolve(ready));
  await act(liveCameraPermission.request);
  expect(screen.getByText('The market')).toBeTruthy();
});
