/*
 * Asks the inbox for an unread agent message, at once, every 20 seconds and on each return to the
 * foreground, and shows it as a card. One effect brings notices in, the other takes them down when
 * the sign-in or the route changes. Both ask `mayShowNotice`, so a poll can't put back what the
 * navigation has just removed. Ids of dismissed notices are kept for as long as the component is
 * mounted.
 */
import { useEffect, useRef, useState } from 'react';
import { initializeAuth, subscribeSignInGeneration, whileSamePerson } from '../../core_api/core_client';
import { communicationAPI } from '../../core_api/endpoints/communication_api';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { AppLanguage } from '../../localisation/languages';
import type { Translate } from '../../localisation/text_keys';
import { isPassengerSignInRoute, showsPassengerRide } from '../../navigation/navigation_state';
import { navigateSoon, passengerNavigationRef, shownPassengerRoute } from '../../navigation/passenger_navigation';
import { appState } from '../../platform/app_state';
import { type AgentNotice, buildPassengerAgentNotice, chooseAgentThread } from './agent_notice';
import { AgentNoticeCard } from './agent_notice_card';
import { openThreadScreen, showsThread } from './thread_screen';

const POLL_MS = 20_000;

/** A notice waits for the end of a ride, which would soon take the opened message away. */
function mayShowNotice(): boolean {
  const shown = shownPassengerRoute();
  return !isPassengerSignInRoute(shown) && !showsPassengerRide(shown);
}

/** The newest unread message of an agent, or null when there is none that the passenger hasn't seen. */
async function findNotice(dismissed: Set<string>, language: AppLanguage, t: Translate): Promise<AgentNotice | null> {
  // The route is looked at first, so during a ride no request is made at all.
  if (!mayShowNotice() || !(await initializeAuth())) return null;
  // Taken before the request, so that an answer arriving after a change of person is dropped.
  const isSamePerson = whileSamePerson();
  const thread = chooseAgentThread((await communicationAPI.getInbox()).threads, dismissed);
  const notice = thread && buildPassengerAgentNotice(thread, language, t);
  // The route is checked a second time because a ride may have begun while the inbox was loading.
  if (!notice || !isSamePerson() || !mayShowNotice()) return null;
  // The passenger is already reading this thread. Marking it as dismissed keeps the next poll from
  // raising it once they leave the screen.
  if (showsThread(shownPassengerRoute(), notice.threadId)) {
    dismissed.add(notice.noticeId);
    return null;
  }
  return notice;
}

/** Lifts what the company's agents write out of the inbox, over whatever screen is open. */
export function PassengerAgentNotice({ enabled }: { enabled: boolean }) {
  const { language, ready, t } = useLanguagePreference();
  const [notice, setNotice] = useState<AgentNotice | null>(null);
  // A ref, because adding an id needs no redraw and every poll must see the same set.
  const dismissed = useRef(new Set<string>());

  useEffect(() => {
    if (!enabled || !ready) return;
    let live = true;
    // A tick that falls into a slow request is skipped, not queued, so one run of this effect has
    // one request under way at a time.
    let polling = false;
    const poll = async () => {
      if (polling) return;
      polling = true;
      // A failure counts as finding nothing, so `polling` is reset and the next tick tries again.
      const found = await findNotice(dismissed.current, language, t).catch(() => null);
      polling = false;
      // Finding nothing leaves a card that is already shown in place. `live` drops an answer meant
      // for an earlier language or a disabled owner.
      if (live && found) setNotice(found);
    };
    void poll();
    const timer = setInterval(poll, POLL_MS);
    const endAppState = appState.subscribe((state) => state === 'active' && void poll());
    return () => {
      live = false;
      clearInterval(timer);
      endAppState();
    };
  }, [enabled, ready, language, t]);

  useEffect(() => {
    if (!enabled) return;
    const endSignIns = subscribeSignInGeneration(() => setNotice(null));
    const endNavigation = passengerNavigationRef.addListener('state', () =>
      setNotice((held) => {
        const isRead = held !== null && showsThread(shownPassengerRoute(), held.threadId);
        // Hiding for a ride adds nothing to `dismissed`, so the notice can return afterwards.
        return mayShowNotice() && !isRead ? held : null;
      }),
    );
    return () => {
      endSignIns();
      endNavigation();
      setNotice(null);
    };
  }, [enabled]);

  if (!notice) return null;
  const dismiss = () => {
    dismissed.current.add(notice.noticeId);
    setNotice(null);
  };
  const open = () => {
    const { threadId } = notice;
    // Opening counts as dismissing too: the card is gone before the thread screen comes, and later
    // polls pass this notice over.
    dismiss();
    navigateSoon(() => openThreadScreen(threadId));
  };
  return <AgentNoticeCard notice={notice} onDismiss={dismiss} onOpen={open} />;
}
