/*
 * Walks the camera through refusal, a taken picture and a person who leaves without one.
 */
import { simulatedPhone } from './browser_phone/phone.web';
import { camera } from './camera';
import { files } from './files';

test('the camera gives a stored picture to whoever may use it, and nothing when the person leaves it', async () => {
  simulatedPhone.permissions.refuse('camera');
  expect(await camera.requestPermission()).toBe(false);
  // `takePhoto` does not ask for the permission itself, it rejects.
  await expect(camera.takePhoto({ quality: 0.7 })).rejects.toThrow('permission');
  simulatedPhone.permissions.allow('camera');
  const photo = await camera.takePhoto({ quality: 0.7 });
  // A null photo would become an empty path here, so the size shows that a picture was really
  // written.
  expect((await files.info(photo?.uri ?? '')).size).toBeGreaterThan(0);
  simulatedPhone.camera.setNext('none');
  expect(await camera.takePhoto({ quality: 0.7 })).toBeNull();
});
