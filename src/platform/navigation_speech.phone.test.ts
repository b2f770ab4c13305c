import * as Speech from 'expo-speech';
import { VeskNavigationSpeech } from './navigation_speech';

const system = jest.mocked(Speech);
const voice = (identifier: string, language: string) => ({ identifier, language }) as Speech.Voice;

beforeEach(() => {
  jest.useFakeTimers();
  jest.clearAllMocks();
  system.getAvailableVoicesAsync.mockResolvedValue([
    voice('es-es-x-eea-network', 'es-ES'),
    voice('ru-ru-x-dfc-network', 'ru-RU'),
    voice('ru-ru-x-dfc-local', 'ru-RU'),
  ]);
});
afterEach(() => jest.useRealTimers());

test('only a voice that needs no network speaks, and an owner that has ended cuts off no other', async () => {
  expect(await VeskNavigationSpeech.prepare('old', 'es-ES')).toBe(false);
  expect(await VeskNavigationSpeech.prepare('new', 'ru-RU')).toBe(true);
  system.speak.mockImplementationOnce((_, options) => void options?.onStart?.());
  await VeskNavigationSpeech.speak('new', 'id', 'Направо', Date.now() + 3000);
  expect(system.speak.mock.calls).toMatchObject([['Направо', { language: 'ru', voice: 'ru-ru-x-dfc-local' }]]);

  VeskNavigationSpeech.release('old');
  expect(system.stop).not.toHaveBeenCalled();
  VeskNavigationSpeech.release('new');
  expect(system.stop).toHaveBeenCalledTimes(1);
});

test('an engine that never begins is stopped when the words expire, and holds nothing up', async () => {
  await VeskNavigationSpeech.prepare('owner', 'ru-RU');
  const spoken = VeskNavigationSpeech.speak('owner', 'id', 'Направо', Date.now() + 3000);
  await jest.advanceTimersByTimeAsync(3000);
  await spoken;
  expect(system.stop).toHaveBeenCalledTimes(1);
});
