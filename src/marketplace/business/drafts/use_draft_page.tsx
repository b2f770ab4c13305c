/*
 * Connects a draft page object to React. The page is created once per mount, its store feeds the
 * rendering, and it runs while `enabled` is true. Reads come from its start, from the automatic
 * reader and from a new `refreshVersion` of the host. The hook also registers the leave guard and
 * builds the `recovery` element, which the calling page has to place in its own layout.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { View } from 'react-native';
import { type StoreApi, useStore } from 'zustand';
import { Notice } from '../../ui_kit/controls/notice';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { useRevealed } from '../../ui_kit/frame/frame_scroll';
import { UnsettledWrite } from '../../ui_kit/frame/unsettled_write';
import { type BusinessPageProps, useLeaveGuard } from '../seller_page';
import type { DraftFamily } from './draft_families';
import type { DraftState } from './draft_page';

type Running<State> = {
  store: StoreApi<State>;
  family: DraftFamily;
  start(): () => void;
  load(): Promise<void>;
  loadSettled(): Promise<void>;
  readAutomatically(): Promise<void>;
  check(retry?: boolean): Promise<void>;
  mayLeave(): boolean;
};

/** With another one, a page starts afresh. */
export const scopeKey = ({ actor, business, grantScope }: BusinessPageProps, ...more: unknown[]): string =>
  JSON.stringify([actor, business.id, grantScope, ...more]);

/** Runs a page of drafts. `recovery` draws its last failure and the ways out of a write whose result is unknown. */
export function useDraftPage<State extends DraftState, Page>(
  { api, enabled, t, language, refreshVersion, registerLeaveGuard }: BusinessPageProps,
  create: () => Page & Running<State>,
) {
  // `create` is a lazy initialiser, so functions passed on later renders are ignored. A page for
  // another scope therefore needs a remount, which a changed `scopeKey` used as the React key
  // brings about.
  const [page] = useState(create);
  const state = useStore<StoreApi<State>>(page.store);
  // `pending` together with `original` is a write that can be checked or sent again here.
  // `pending` alone gets just the notice.
  const { busy, dirty, pending, original } = state;
  const error = state.error ?? state.readError;
  // `start` returns its own stop function, which React runs on unmount or when `enabled` turns
  // false.
  useEffect(() => (enabled ? page.start() : undefined), [page, enabled]);
  useLeaveGuard(registerLeaveGuard, async () => page.mayLeave());

  // Another page's write is settled in the frame, which then reads.
  const hostHasRead = useEffectEvent(() => {
    // The effect event sees the latest state without making it a dependency, so a change of `busy`
    // or `pending` alone doesn't start a read.
    if (pending && !original && !busy) void page.load();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each read of the host counts.
  useEffect(() => hostHasRead(), [refreshVersion]);

  const notice = t(page.family.pendingNotice);
  const outcome = useRevealed(state.refusals);
  const recovery = (
    <View ref={outcome} collapsable={false}>
      <AutomaticRead onRead={page.readAutomatically} blocked={busy || dirty || !enabled} />
      {error ? (
        <Failure error={error} language={language} t={t} onRead={dirty || pending ? undefined : () => page.load()} />
      ) : null}
      {pending && !original ? <Notice text={notice} /> : null}
      {original ? (
        <UnsettledWrite
          key={original}
          api={api}
          t={t}
          language={language}
          disabled={busy || !enabled}
          notice={notice}
          check={() => page.check().then(() => true)}
          retry={{
            after: `${page.family.word}_ORIGINAL_RESULT_UNRESOLVED`,
            // The same check as above, with its retry flag set.
            send: () => page.check(true).then(() => true),
          }}
          onSettled={(hasRead) => hasRead || page.loadSettled()}
        />
      ) : null}
    </View>
  );
  return { page, state, recovery };
}
