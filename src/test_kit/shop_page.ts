// A person's hands and eyes on a marketplace page that speaks to the local service.
import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { api } from '../core_api/core_client';
import { customerKelvo } from '../marketplace/runtime/owner';
import { allowDrawingOutsideAct } from './service';

type Name = string | RegExp;
type Control = ReturnType<typeof screen.getByRole>;

const never = () => false;
let isStoreBusy = never;

/** A page's store knows of a read a moment before its spinner is drawn. */
export function heedBusyStore(isBusy: () => boolean): void {
  isStoreBusy = isBusy;
}

export const isPageBusy = (): boolean => isStoreBusy() || screen.queryAllByLabelText(/^Loading/).length > 0;

/** A page drops what is done to it while it reads, so nothing may come between the look and the deed. */
export const atRest = (deed = () => {}): Promise<void> =>
  waitFor(() => {
    expect(isPageBusy()).toBe(false);
    deed();
  });

export const see = (text: Name) => screen.findAllByText(text);

export const usable = async (name: Name) =>
  (await screen.findAllByRole('button', { name, disabled: false }))[0] as never;

let requests = 0;
const ended = <Reply>(reply: Reply): Reply => {
  requests -= 1;
  return reply;
};
api.interceptors.request.use((config) => {
  requests += 1;
  return config;
});
api.interceptors.response.use(ended, (error) => Promise.reject(ended(error)));

const realSetImmediate = setImmediate;
/** One read sends its requests one after another, with a turn or two between. */
const QUIET_TURNS = 5;

const isQuiet = () => requests === 0 && !isPageBusy();

async function staysQuiet(): Promise<boolean> {
  for (let turn = 0; isQuiet() && turn < QUIET_TURNS; turn += 1) {
    await new Promise((turned) => realSetImmediate(turned));
  }
  return isQuiet();
}

/** Waits until nothing is read or written any more, also behind a page that stays usable, and then does the deed. */
export async function settled(deed = () => {}): Promise<void> {
  await waitFor(async () => {
    expect(await staysQuiet()).toBe(true);
    deed();
  });
}

/** A control is drawn a turn before its effects run, and those could undo what a quicker hand had begun. */
const operate = (name: Name, find: () => Control | undefined, deed: (control: Control) => void): Promise<unknown> =>
  waitFor(async () => {
    const control = find();
    if (!control || !(await staysQuiet())) throw new Error(`No usable "${name}" on a page at rest.`);
    expect(control).toBeOnTheScreen();
    expect(control).toBeEnabled();
    deed(control);
  });

export const press = (name: Name, role = 'button'): Promise<unknown> =>
  operate(name, () => screen.queryAllByRole(role, { name, disabled: false })[0], fireEvent.press);

export const tick = (name: Name): Promise<unknown> =>
  operate(
    name,
    () => screen.queryAllByLabelText(name).find(({ props }) => props.role !== 'button'),
    (toggle) => fireEvent(toggle, 'valueChange', true),
  );

/** A write that the page's end cuts off stays in the journal, and would bar every write of the next test. */
export async function forgetLastWrite(): Promise<void> {
  const { runtime } = customerKelvo();
  await Promise.allSettled([runtime.admission?.promise, ...runtime.writes.values()]);
  const scope = runtime.current();
  if (scope) await runtime.storage.deleteItem(runtime.key('pending', scope));
}

/** A test of a whole page, which leaves nothing to the next one. Import `marketplace_edition` first. */
export function road(name: string, walk: () => Promise<unknown>): void {
  test(name, async () => {
    allowDrawingOutsideAct();
    try {
      await walk();
    } finally {
      cleanup();
      isStoreBusy = never;
      await forgetLastWrite();
    }
  }, 60_000);
}
