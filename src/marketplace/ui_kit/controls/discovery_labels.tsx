/*
 * Shows "new" badges from a loosely typed record and removes them as they expire, counting
 * durations instead of comparing dates. The server's timestamps become milliseconds left from the
 * server's own time, and Badges measures that span on the monotonic clock from its first render,
 * with one timer at a time set for the nearest expiry.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { instantOf } from '../../../localisation/dates';
import type { AppLanguage } from '../../../localisation/languages';
import { clock } from '../../../platform/clock';
import { LONGEST_TIMER_MS } from '../../../toolkit/back_off';
import { fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { clamp } from '../../../toolkit/numbers';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { discoveryText } from '../copy/discovery_text';

type Badge = { kind: 'NEW_IN_ORVA' | 'NEW_ARRIVAL'; lastsMs: number };

/** The badges that had begun when the server made the record, and how long each lasts from then. */
function badgesOf(labels: unknown, serverTime: number): Badge[] {
  // With serverTime 11,000, a label that began at 1,000 and expires at 61,000 lasts 50,000 ms. A
  // start that comes out as NaN fails the comparison, so that label is dropped.
  return listOf(labels)
    .map(fieldsOf)
    .flatMap(({ kind, at, expires_at }) =>
      (kind === 'NEW_IN_ORVA' || kind === 'NEW_ARRIVAL') && instantOf(at) <= serverTime
        ? [{ kind, lastsMs: instantOf(expires_at) - serverTime }]
        : [],
    );
}

/** A source's "new" badges. They expire by the server's clock, whatever the phone's says. */
export function DiscoveryLabels({
  source,
  language,
  stale = false,
}: {
  source: unknown;
  language: AppLanguage;
  stale?: boolean;
}) {
  const { id, revision, server_time, discovery_labels } = fieldsOf(source);
  // A change in any part of the key mounts Badges anew and restarts its count from zero; an equal
  // record keeps the running age.
  return (
    <Badges
      key={JSON.stringify([id, revision, server_time, discovery_labels])}
      badges={badgesOf(discovery_labels, instantOf(server_time))}
      language={language}
      stale={stale}
    />
  );
}

function Badges({ badges, language, stale }: { badges: Badge[]; language: AppLanguage; stale: boolean }) {
  const [firstDrawn] = useState(() => clock.monotonic());
  const [age, setAge] = useState(0);
  const shown = stale ? [] : badges.filter(({ lastsMs }) => lastsMs > age);
  // With nothing shown, Math.min() gives Infinity and the effect sets no timer.
  const nextExpiry = Math.min(...shown.map(({ lastsMs }) => lastsMs));
  useEffect(() => {
    if (!Number.isFinite(nextExpiry)) return;
    // The maximum keeps age from falling, which would bring expired badges back.
    const ageNow = () => Math.max(age, clock.monotonic() - firstDrawn);
    // An expiry at 50,000 with an age of 20,000 waits 30,000 ms. A longer wait than
    // LONGEST_TIMER_MS is cut to it; the new age then runs the effect again for the rest.
    const timer = setTimeout(() => setAge(ageNow()), clamp(nextExpiry - ageNow(), 1, LONGEST_TIMER_MS));
    return () => clearTimeout(timer);
  }, [nextExpiry, firstDrawn, age]);
  if (shown.length === 0) return null;
  return (
    <View style={styles.row}>
      {shown.map(({ kind, lastsMs }) => (
        <OrvaText key={`${kind} ${lastsMs}`} style={styles.badge}>
          {discoveryText(language, kind)}
        </OrvaText>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 5 },
  badge: {
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 8,
    fontSize: 12,
    lineHeight: 17,
    backgroundColor: orvaColors.accent,
  },
});
