import { useEffect, useState } from 'react';
import { serverNow } from '../../../core_api/server_clock';
import { steadyAppState } from '../../../platform/system_dialogs';
import { useLeavingForeground } from '../../ui_kit/frame/leaving_foreground';
import { type ShownSecret, showingTimeMs } from './purpose_code';

function createShowings(longestMs: number, draw: (secret: ShownSecret | null) => void) {
  let turn = 0;
  let closing: ReturnType<typeof setTimeout> | undefined;

  function hide(): void {
    turn += 1;
    if (closing !== undefined) clearTimeout(closing);
    closing = undefined;
    draw(null);
  }

  /** The returned function shows a secret, unless the code was hidden in between. False: its time is over. */
  function expect(): (secret: ShownSecret) => boolean {
    hide();
    const own = turn;
    return (secret) => {
      const ms = showingTimeMs(secret, serverNow(), longestMs);
      if (ms > 0 && own === turn && steadyAppState.current() === 'active') {
        closing = setTimeout(hide, ms);
        draw(secret);
      }
      return ms > 0;
    };
  }

  return { hide, expect };
}

/** A one-time code on screen. It goes with its time, with the foreground and when `subject` changes; no read closes it. */
export function useShownCode(subject: string, longestMs = 30_000) {
  const [secret, draw] = useState<ShownSecret | null>(null);
  const [showings] = useState(() => createShowings(longestMs, draw));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the subject's end hides its code.
  useEffect(() => showings.hide, [showings, subject]);
  useLeavingForeground(showings.hide);
  return { secret, ...showings };
}
