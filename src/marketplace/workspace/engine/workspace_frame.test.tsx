import { act, render } from '@testing-library/react-native';
import { ACTOR, refusal, runtimeBench } from '../../../test_kit/marketplace';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoOwner } from '../../runtime/owner';
import { LIFECYCLE_RETRY_AVAILABLE } from '../../runtime/settlement/families';
import type { FrameProps } from '../../ui_kit/frame/frame';
import { AT_REST, createPageEngine, type EngineState } from './page_engine';
import { WorkspaceFrame } from './workspace_frame';

const PATH = '/basket/context';
/**
 * The generation has to match `signIns.count`; otherwise `isBound` is false and `refresh` returns
 * without reading.
 */
const session = { actor: ACTOR, generation: 1, error: null, active: true, revision: 1 };
const echo = { actor_user_id: ACTOR, operation_key: 'key-1', operation_path: PATH, mutation_replayed: false };
const done = { ...echo, state: 'COMPLETED', original_request_hash_verified: true, result: {} };
const absent = {
  ...echo,
  state: 'UNKNOWN_NOT_FOUND',
  original_absence_verified: true,
  original_retry_authorized: true,
};

/** A page with a lost write, and what its frame shows and offers. */
async function afterLostWrite() {
  const bench = runtimeBench();
  const { runtime, api, signIns, answer } = bench;
  const owner = { runtime, api, authGeneration: () => signIns.count } as unknown as KelvoOwner;
  const store = createScreenStore<EngineState<unknown>>({ ...AT_REST, session });
  const page = { ...store, owner, context: 'BUYER', view: () => 'shop', read: async () => 'read' } as const;
  const onSettled = jest.fn();
  const workspace = { ...store, owner, ...createPageEngine({ ...page, onDenied() {}, onSettled }) };
  // The loss comes before the read: nothing subscribes the engine to `openWrite` here, so the end
  // of this read is what sets `pending`.
  await bench.loseReply(PATH);
  await workspace.refresh();
  const frame = { props: {} as FrameProps };
  const draw = (props: FrameProps) => {
    frame.props = props;
    return null;
  };
  render(<WorkspaceFrame {...{ workspace, t: (key) => key, language: 'en', draw }}>{null}</WorkspaceFrame>);
  return { answer, api, frame, onSettled };
}

test.each(['onReconcile', 'onRetryOriginal', 'onAbandon'] as const)(
  'a write that the app has just found by itself is settled, and no failure: %s',
  async (way) => {
    const { answer, api, frame, onSettled } = await afterLostWrite();
    expect(frame.props).toMatchObject({ pending: true, error: null });
    // Taken before the write is settled, as by a finger already on the button.
    const press = frame.props[way];
    answer.mockResolvedValueOnce(done);
    await act(api.reconcile);
    await act(async () => press?.());
    expect(frame.props).toMatchObject({ pending: false, error: null });
    expect(onSettled).not.toHaveBeenCalled();
  },
);

test('a write that is refused when it is sent again is given up, and the refusal told', async () => {
  const { answer, frame } = await afterLostWrite();
  answer.mockResolvedValueOnce(absent);
  await act(async () => frame.props.onReconcile?.());
  expect(frame.props).toMatchObject({ pending: true, verdict: LIFECYCLE_RETRY_AVAILABLE });
  // Used up in order: absent, then the 409, then absent for whatever is asked later. `noteFailure`
  // clears `pending` before it sets the failure, so the refusal outlives the settling.
  answer.mockResolvedValueOnce(absent).mockRejectedValueOnce(refusal(409, 'PRODUCT_EXPIRED')).mockResolvedValue(absent);
  await act(async () => frame.props.onRetryOriginal?.());
  expect(frame.props).toMatchObject({ pending: false, verdict: null, error: 'PRODUCT_EXPIRED' });
});
