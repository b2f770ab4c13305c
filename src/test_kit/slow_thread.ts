import { communicationAPI } from '../core_api/endpoints/communication_api';

/** The service answers the next read of a thread at once, but the phone hears it only when the test lets it. */
export function slowThread(): { answered: Promise<void>; arrive(): void } {
  const read = communicationAPI.getThread;
  let [answer, arrive] = [() => {}, () => {}];
  const answered = new Promise<void>((resolve) => (answer = resolve));
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  const spy = jest.spyOn(communicationAPI, 'getThread').mockImplementationOnce(async (threadId) => {
    const thread = await read(threadId);
    spy.mockRestore();
    answer();
    await arrival;
    return thread;
  });
  return { answered, arrive };
}
