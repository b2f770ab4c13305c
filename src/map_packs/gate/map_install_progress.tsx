import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { AppLanguage } from '../../localisation/languages';
import type { MapInstallActivity } from '../install_activity';
import type { MapInstallReport } from './map_bootstrap';
import { mapInstallCopy } from './map_install_copy';

export const installReportOf = ({ stage, progress }: MapInstallActivity): MapInstallReport => ({
  stage,
  written: progress?.totalBytesWritten,
  expected: progress?.totalBytesExpectedToWrite,
});

export type MapProgressColors = { text: string; track: string; fill: string };

const SLOW_AFTER_MS = 45_000;

/** Whole percents below 100: only the end of the install is the end. Null while the total isn't known. */
export function installPercent({ written, expected }: MapInstallReport): number | null {
  if (written === undefined || expected === undefined || !(written >= 0) || !(expected > 0)) return null;
  return Math.min(99, Math.floor((written / expected) * 100));
}

/** What an install does now and how far it is. Without news for a while it asks for patience. */
export function MapInstallProgress({
  language,
  progress,
  colors,
  detail,
  font,
}: {
  language: AppLanguage;
  progress: MapInstallReport;
  colors: MapProgressColors;
  detail: 'percent' | 'bytes';
  font?: string;
}) {
  const copy = mapInstallCopy[language];
  const { stage, written, expected } = progress;
  const isSlow = useSilence(JSON.stringify([stage, written, expected]));
  const percent = installPercent(progress);
  const text = isSlow ? copy.slow : copy[stage];
  const bytes = copy.bytes
    .replace('{written}', megabytes(written, language))
    .replace('{expected}', megabytes(expected, language));
  return (
    <View style={styles.notice} testID={`orva-map-install-${stage}`}>
      {/* Nobody wants each percent read out; the bar tells it when it is asked. */}
      <Text
        accessibilityLiveRegion={percent === null ? 'polite' : 'none'}
        style={[styles.text, { color: colors.text, fontFamily: font }]}
      >
        {percent === null ? text : `${text} · ${detail === 'percent' ? `${percent}%` : bytes}`}
      </Text>
      {percent !== null && (
        <View
          accessible
          role="progressbar"
          aria-label={copy[stage]}
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={percent}
          style={[styles.track, { backgroundColor: colors.track }]}
        >
          <View style={[styles.fill, { backgroundColor: colors.fill, width: `${percent}%` }]} />
        </View>
      )}
    </View>
  );
}

const megabytes = (bytes = 0, language: AppLanguage) =>
  new Intl.NumberFormat(language, { minimumFractionDigits: 1, maximumFractionDigits: 1 }).format(bytes / 1_000_000);

/** True once `news` hasn't changed for a while. */
function useSilence(news: string): boolean {
  const [silentSince, setSilentSince] = useState<string | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => setSilentSince(news), SLOW_AFTER_MS);
    return () => clearTimeout(timer);
  }, [news]);
  return silentSince === news;
}

const styles = StyleSheet.create({
  notice: { gap: 8 },
  text: { fontSize: 14, lineHeight: 20, fontVariant: ['tabular-nums'] },
  track: { height: 6, borderRadius: 3, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 3 },
});
