import { steadyAppState } from '../../../platform/system_dialogs';

const PAUSE_MS = 400;

/**
 * Keeps a form's draft without writing on each key: the newest value, after a short pause and when the app leaves the
 * foreground. `end` writes what is still owed; `discard` forgets it.
 */
export function startDraftWriter<Draft>(save: (draft: Draft) => Promise<void>, onFailure: (failure: unknown) => void) {
  let owed: { draft: Draft; timer: ReturnType<typeof setTimeout> } | null = null;

  function discard(): void {
    if (owed) clearTimeout(owed.timer);
    owed = null;
  }

  function flush(): void {
    const due = owed;
    discard();
    if (due) save(due.draft).catch(onFailure);
  }

  // Ahead of the session, which hides the runtime at the same event.
  const endListening = steadyAppState.beforeLeaving(flush);
  return {
    discard,
    change(draft: Draft): void {
      discard();
      owed = { draft, timer: setTimeout(flush, PAUSE_MS) };
    },
    end(): void {
      endListening();
      flush();
    },
  };
}
