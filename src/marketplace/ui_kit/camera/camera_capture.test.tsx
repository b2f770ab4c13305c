/*
 * Drives the camera screen through its buttons, with a simulated phone in place of the camera, the
 * permissions and the files. The tests follow a photo from capture to hand-over and also cover
 * hiding, an oversized picture and a refused permission. Three of them end by waiting for an empty
 * cache directory, since a picture's file must not outlive its use. The last cases test the Base64
 * check alone.
 */
import { createHash } from 'node:crypto';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { files } from '../../../platform/files';
import { links } from '../../../platform/links';
import { phone, resetPhone } from '../../../test_kit/phone';
import { CameraCapture } from './camera_capture';
import { base64Bytes } from './photo_payload';

const bytes = Uint8Array.from([255, 216, 1, 2, 3]);
const onCapture = jest.fn();
const onCancel = jest.fn();

const camera = (visible = true) => (
  <CameraCapture
    visible={visible}
    purpose="GENERAL_PICKUP"
    t={(key) => key}
    onCapture={onCapture}
    onCancel={onCancel}
  />
);
/**
 * Waits for the enabled button, because capture stays disabled until the camera reports that it is
 * ready.
 */
const press = async (name: string) => {
  const button = await screen.findByRole('button', { name, disabled: false });
  await act(async () => void fireEvent.press(button));
};
/**
 * Deletion isn't awaited by the session, so the directory has to be polled.
 */
const untilNoFileIsLeft = () => waitFor(async () => expect(await files.list(files.cacheDirectory)).toEqual([]));

beforeEach(async () => {
  await resetPhone();
  jest.restoreAllMocks();
  onCapture.mockReset();
  phone.camera.setNext({ bytes, type: 'image/jpeg' });
});

test("a confirmed photo is handed over once, with its bytes' digest; a failed hand-over leaves only Close", async () => {
  phone.permissions.allow('camera');
  onCapture.mockRejectedValue(new Error('lost'));
  render(camera());
  await press('kelvo.capture');
  await press('kelvo.confirmPhoto');
  await screen.findByText('Submission is not confirmed');
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  // The outer array has one entry, so a second call to `onCapture` would fail the match too.
  expect(onCapture.mock.calls).toMatchObject([[{ sha256, content_base64: Buffer.from(bytes).toString('base64') }]]);
  expect(screen.queryByText('kelvo.capture')).toBeNull();
  await untilNoFileIsLeft();
});

test('a camera hidden during a capture deletes that picture and works when it is shown again', async () => {
  phone.permissions.allow('camera');
  let deliver = () => {};
  // Holds back the first picture until `deliver` is called, which puts the hiding in the middle of
  // a capture.
  jest.spyOn(phone.camera, 'shoot').mockReturnValueOnce(
    new Promise((taken) => {
      deliver = () => taken({ bytes, type: 'image/jpeg' });
    }),
  );
  const removed = jest.spyOn(files, 'remove');
  render(camera());
  await press('kelvo.capture');
  // Hiding unmounts the first session and showing creates a second, so the late picture belongs to
  // a session that has already been reset.
  screen.rerender(camera(false));
  screen.rerender(camera());
  deliver();
  await waitFor(() => expect(removed).toHaveBeenCalled());
  await untilNoFileIsLeft();
  await press('kelvo.capture');
  await screen.findByText('kelvo.confirmPhoto');
});

test('a picture that is too large is refused, and the camera stays', async () => {
  phone.permissions.allow('camera');
  // One byte above the limit of 2,097,152.
  phone.camera.setNext({ bytes: new Uint8Array(2_097_153), type: 'image/jpeg' });
  render(camera());
  await press('kelvo.capture');
  await screen.findByText('kelvo.cameraFailed', {}, { timeout: 20_000 });
  await untilNoFileIsLeft();
  expect(screen.getByRole('button', { name: 'kelvo.capture', disabled: false })).toBeTruthy();
});

test("once the system won't ask again, the button opens the settings", async () => {
  phone.permissions.refuse('camera');
  const opened = jest.spyOn(links, 'openAppSettings').mockResolvedValue();
  render(camera());
  // The permission starts as "can ask again" until the first read ends, and a press before that
  // asks the system instead. Pressing is therefore repeated.
  await waitFor(
    () => {
      fireEvent.press(screen.getByText('Allow access'));
      expect(opened).toHaveBeenCalled();
    },
    { timeout: 10_000 },
  );
  expect(phone.permissions.get('camera').canAskAgain).toBe(false);
});

// In turn: nothing at all, a length of 3, too much padding, a space, the URL alphabet, and padding
// without letters.
test.each(['', 'QQ=', 'Q===', 'Q Q=', 'QQ-_', '===='])('"%s" is no Base64', (text) => {
  expect(() => base64Bytes(text)).toThrow('CAMERA_IMAGE_ENCODING_INVALID');
});
