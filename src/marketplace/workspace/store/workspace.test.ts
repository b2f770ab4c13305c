import { ACTOR, idOf, noConnection, runtimeBench } from '../../../test_kit/marketplace';
import type { KelvoOwner } from '../../runtime/owner';
import { startWorkspace } from '../engine/workspace_session';
import { basketOf } from './buyer_state';
import { createWorkspace } from './create_workspace';
import { openTab } from './tabs';

const basket = (id: string) => ({ id, status: 'EDITABLE', current_revision: 1, context_generation: 1, data: {} });

let stop = () => {};
afterEach(() => stop());

async function opened() {
  const bench = runtimeBench();
  const { runtime, api } = bench;
  const workspace = createWorkspace({ runtime, api, authGeneration: () => bench.signIns.count } as KelvoOwner);
  bench.answer.mockResolvedValue(basket('own'));
  workspace.set({ tab: 'browse', session: { actor: ACTOR, generation: 1, error: null, active: true, revision: 1 } });
  stop = startWorkspace(workspace);
  await workspace.readEnded();
  return { ...bench, workspace };
}

test('a view left in the middle of its read commits nothing', async () => {
  const { workspace, answer } = await opened();
  let arrive = (_: unknown) => {};
  answer.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  openTab(workspace, 'browse', { viewedBasketId: idOf(1) });
  workspace.react();
  const left = workspace.readEnded();

  openTab(workspace, 'offer');
  workspace.react();
  await workspace.readEnded();
  arrive(basket('of an old order'));
  await left;
  expect(basketOf(workspace.get())?.id).toBe('own');
});

test('a write whose reply was lost bars the next one, but not the way to another tab', async () => {
  const { workspace, answer, api } = await opened();
  answer.mockRejectedValueOnce(noConnection());
  expect(await workspace.run(() => api.context({}))).toBe(false);

  openTab(workspace, 'offer');
  workspace.react();
  await workspace.readEnded();
  expect(workspace.get()).toMatchObject({ pending: true, stale: false });
  expect(basketOf(workspace.get())).not.toBeNull();
  const write = jest.fn();
  expect(await workspace.run(write)).toBe(false);
  expect(write).not.toHaveBeenCalled();
});

test('a second press sends nothing, and a reply changes only the view that asked for it', async () => {
  const { workspace } = await opened();
  const write = jest.fn(async () => {});
  const onWritten = jest.fn();
  const presses = [workspace.run(write, onWritten), workspace.run(write, onWritten)];
  openTab(workspace, 'offer');
  expect(await Promise.all(presses)).toEqual([true, false]);
  expect(write).toHaveBeenCalledTimes(1);
  expect(onWritten).not.toHaveBeenCalled();
});
