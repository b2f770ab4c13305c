/*
 * Shows a card that takes a location code from the field or the camera and tells the place's name,
 * address and access. Both ways end in `resolve`, which runs one read at a time and turns every
 * failure into the same notice. A change of the app's state drops a running read and closes the
 * camera, so an answer asked for before the change is not shown after it. The found access holds
 * only until `staleAt`, after which `Access` asks for a new read.
 */
import { useEffect, useRef, useState } from 'react';
import type { AppLanguage } from '../../../../localisation/languages';
import { clock } from '../../../../platform/clock';
import { onFirstTap } from '../../../../platform/double_tap';
import { steadyAppState } from '../../../../platform/system_dialogs';
import { useShoppingLanguage } from '../../../../visual_kit/shop/looks';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import { businessDate } from '../../../ui_kit/format/business_dates';
import { venueName } from '../../places/commerce_search';
import { CameraBoundary, LocationCamera } from './location_camera';
import { validityMs } from './map_answers';
import { type PublicLocation, publicLocationCode, publicLocationResponse } from './public_location';
import { buyerPlaceText, publicLocationText } from './public_location_text';

const LONGEST_TEXT = 256;

type ReaderProps = {
  market: string;
  language: AppLanguage;
  enabled: boolean;
  read: (market: string, body: { raw_code: string }) => Promise<unknown>;
};

/** `staleAt` is on the monotonic clock. */
type Found = { location: PublicLocation; staleAt: number };

/** Names the place of a location code that is typed or scanned. */
export function PublicLocationReader({ scope, ...reader }: ReaderProps & { scope: string }) {
  // The key remounts the reader when the scope or market changes, so a typed code, a running read
  // or a found place doesn't carry over to another market.
  return <Reader key={JSON.stringify([scope, reader.market])} {...reader} />;
}

function Reader({ market, language, enabled, read }: ReaderProps) {
  const isBuyer = useShoppingLanguage() !== null;
  const text = (key: Parameters<typeof publicLocationText>[1]) => publicLocationText(language, key);
  const ownText = (key: 'guidance' | 'read' | 'asof') => (isBuyer ? buyerPlaceText : publicLocationText)(language, key);
  const [typed, setTyped] = useState('');
  const [active, setActive] = useState(() => steadyAppState.current() === 'active');
  const [cameraOpen, setCameraOpen] = useState(false);
  const [outcome, setOutcome] = useState<Found | 'reading' | 'failed' | null>(null);
  // The token of the read under way. A ref, not state, so that a second scan sees it at once,
  // before any render.
  const running = useRef<object | null>(null);
  useEffect(
    () =>
      steadyAppState.subscribe((state) => {
        running.current = null;
        setActive(state === 'active');
        setCameraOpen(false);
        // A found place is dropped, as its access may have changed meanwhile; a failure notice
        // stays.
        setOutcome((now) => (now === 'failed' ? now : null));
      }),
    [],
  );

  async function lookUp(code: string): Promise<Found> {
    // Taken before the request, so the time on the way counts against the answer. Started at 1,000
    // ms with 60,000 ms of validity, it goes stale at 61,000, even if it arrived at 4,000.
    const startedAt = clock.monotonic();
    // A malformed code throws here, before anything is sent.
    const target = publicLocationCode(code, market);
    const location = publicLocationResponse(await read(market, { raw_code: code }), target);
    return {
      location,
      staleAt: startedAt + validityMs(location.server_as_of, location.availability.next_validity_boundary),
    };
  }

  async function resolve(code: string) {
    if (running.current) return;
    const own = {};
    running.current = own;
    setCameraOpen(false);
    setOutcome('reading');
    const result = await lookUp(code.trim()).catch(() => 'failed' as const);
    // The token is gone or replaced when the app's state changed during the read; this result is
    // then dropped.
    if (running.current !== own) return;
    running.current = null;
    setOutcome(result);
  }

  // The state outlives the hidden card: a typed code is still there when the app comes back.
  if (!active || !enabled) return null;
  const reading = outcome === 'reading';
  return (
    <Card title={text('title')}>
      <Notice text={ownText('guidance')} />
      <Field title={text('code')} value={typed} onChange={(code) => setTyped(code.slice(0, LONGEST_TEXT))} />
      <Button title={ownText('read')} disabled={reading || !typed.trim()} onPress={() => resolve(typed)} />
      <Button
        title={text(cameraOpen ? 'close' : 'camera')}
        secondary
        disabled={reading}
        onPress={onFirstTap(() => setCameraOpen(!cameraOpen))}
      />
      {cameraOpen && (
        <CameraBoundary language={language}>
          <LocationCamera language={language} scan={resolve} />
        </CameraBoundary>
      )}
      {outcome === 'failed' && <Notice text={text('error')} />}
      {outcome !== null && typeof outcome === 'object' && (
        <>
          <Value
            title={venueName(outcome.location.feature, language) || outcome.location.name}
            value={outcome.location.address_text || outcome.location.market_name}
          />
          <Value title={ownText('asof')} value={businessDate(outcome.location.server_as_of, language)} />
          <Access found={outcome} language={language} />
        </>
      )}
    </Card>
  );
}

function Access({ found: { location, staleAt }, language }: { found: Found; language: AppLanguage }) {
  // A slow answer may be stale on arrival.
  const [stale, setStale] = useState(() => clock.monotonic() >= staleAt);
  useEffect(() => {
    const timer = setTimeout(() => setStale(true), Math.max(0, staleAt - clock.monotonic()));
    return () => clearTimeout(timer);
  }, [staleAt]);
  const { state } = location.availability;
  const isOpen = state === 'OPEN' || state === 'OPEN_VERIFIED';
  // Whatever is neither closed nor one of the two open states counts as unknown.
  const access = state === 'CLOSED' ? 'closed' : isOpen ? 'open' : 'unknown';
  return <Notice text={publicLocationText(language, stale ? 'stale' : access)} />;
}
