/*
 * Draws the banner from its content and decides whether the ride's status or the next turn leads.
 * The texts are first reduced to a value or null, then the mode, the main line and the icon are
 * derived from them, and the markup tests only these results. A subtitle or a status icon keeps
 * the banner in status mode; otherwise an instruction takes the large type. Turn details and
 * metrics sit inside the card, while the wait timers hang below it as boxes of their own.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { getNavigationManeuverIcon } from '../../route_guidance/presentation/maneuver_presentation';
import { textOrNull } from '../../toolkit/lenient_values';
import { orvaTheme } from '../../visual_kit/theme';
import type { BannerContent } from './banner_content';
import { BANNER_CARD, BANNER_INK, navigationBannerPresentation as shared } from './banner_presentation';
import { TurnDetails } from './turn_details';
import { getStatusIcon, localizeTurnInstruction } from './turn_instruction';

/**
 * Screen readers meet the label, time and amount as one element. Only the amount is a live region,
 * so the clock's tick each second is not announced.
 */
function WaitTimer(timer: { label: string; color: string; time: string; amount?: string | null }) {
  const { label, color, time, amount } = timer;
  return (
    <View style={styles.timer} accessible>
      <View style={styles.timerLabel}>
        <View style={[styles.dot, { backgroundColor: color }]} />
        <Text style={[styles.title, { color }]}>{label}</Text>
      </View>
      <Text style={styles.time}>{time}</Text>
      {amount ? (
        <Text accessibilityLiveRegion="polite" style={[styles.notice, { color }]}>
          {amount}
        </Text>
      ) : null}
    </View>
  );
}

/**
 * Stacked, each text has its own line, the first one larger. Otherwise both are joined into a
 * single line that is cut off when too long.
 */
function Metrics({ etaText, distanceText, stackMetrics }: BannerContent) {
  // Absent texts are dropped before the styles are given out, so a distance without an arrival
  // time moves up into the larger style.
  const parts = [etaText, distanceText].map(textOrNull).filter((part) => part !== null);
  if (parts.length === 0) return null;
  return (
    <View style={[shared.strip, styles.metrics]}>
      {(stackMetrics ? parts : [parts.join('  ')]).map((line, index) => (
        <Text
          key={index === 0 ? 'first' : 'second'}
          style={index === 0 ? styles.metric : shared.secondary}
          numberOfLines={stackMetrics ? undefined : 1}
        >
          {line}
        </Text>
      ))}
    </View>
  );
}

/** The dark card across the top of the ride's map: what the ride is doing, or the driver's next turn. */
export function ActiveRideNavigationBanner({
  voiceControl,
  topInsetExtraPx = 0,
  onBannerHeightChange,
  ...content
}: BannerContent & {
  voiceControl?: ReactNode;
  /**
   * Comes on top of the safe area and the fixed margin of 12.
   */
  topInsetExtraPx?: number;
  /**
   * Gets the height of the card with any wait timers, without the margin above. Heights below 1
   * are not reported.
   */
  onBannerHeightChange?: (heightPx: number) => void;
}) {
  const { t } = useLanguagePreference();
  const { top } = useSafeAreaInsets();
  const { statusIcon, nextManeuverType: maneuverType, freeWaitTimerText: free, paidWaitTimerText: paid } = content;
  const title = textOrNull(content.statusTitle);
  const subtitle = textOrNull(content.statusSubtitle);
  const notice = textOrNull(content.safetyNoticeText);
  const distance = textOrNull(content.maneuverDistanceText);
  const instruction = localizeTurnInstruction({ maneuverType, instruction: content.nextInstruction, t });
  // Governs more than the type size: while navigating, the title is not drawn but names the group
  // for screen readers, and the text column stops being a live region.
  const isNavigating = instruction !== null && !subtitle && !statusIcon;
  // A street takes the main line and pushes the instruction to the small line below. With "Turn
  // left" and "High Street", the street is large and the turn small; without a street, "Turn left"
  // is large and stands alone.
  const street = instruction && !subtitle ? textOrNull(content.nextStreetName) : null;
  // A subtitle has already made the street null, so it leads whenever there is one.
  const main = street ?? subtitle ?? instruction;
  // The arrow depends on the instruction and not on the mode, so it also stands beside a subtitle
  // if no status icon is set. The markup falls back to 'navigation' when nothing fits.
  const icon = statusIcon ?? (instruction ? getNavigationManeuverIcon(maneuverType) : getStatusIcon(title));

  // The timers need both texts and appear only as a pair; the amount is optional.
  return (
    <View style={styles.layer}>
      <View
        style={[styles.column, { marginTop: top + 12 + (topInsetExtraPx || 0) }]}
        testID="ride-banner"
        onLayout={({ nativeEvent: { layout } }) => layout.height >= 1 && onBannerHeightChange?.(layout.height)}
      >
        <View style={shared.banner} role="group" aria-label={(isNavigating && title) || undefined}>
          <View style={shared.row}>
            <View style={shared.maneuver}>
              <MaterialIcons name={icon ?? 'navigation'} size={42} color={BANNER_INK} aria-hidden />
              {distance ? (
                <FittingText smallest={0.72} style={shared.distance}>
                  {distance}
                </FittingText>
              ) : null}
            </View>
            <View aria-live={isNavigating ? 'off' : 'polite'} collapsable={false} style={shared.textColumn}>
              {title && !isNavigating ? <Text style={styles.title}>{title}</Text> : null}
              {isNavigating && (
                <FittingText smallest={0.66} lines={2} style={shared.primary}>
                  {main}
                </FittingText>
              )}
              {main && !isNavigating ? <Text style={styles.status}>{main}</Text> : null}
              {notice ? <Text style={styles.notice}>{notice}</Text> : null}
              {street ? (
                <FittingText smallest={0.66} style={shared.secondary}>
                  {instruction}
                </FittingText>
              ) : null}
            </View>
            {voiceControl}
          </View>
          {!subtitle && <TurnDetails {...content} />}
          <Metrics {...content} />
        </View>
        {free && paid ? (
          <View style={styles.timers}>
            <WaitTimer label={t('activeRide.freeWaitShort')} color={orvaTheme.success} time={free} />
            <WaitTimer
              label={t('activeRide.paidWaitShort')}
              color={orvaTheme.danger}
              time={paid}
              amount={content.paidWaitAmountText}
            />
          </View>
        ) : null}
      </View>
    </View>
  );
}

/**
 * The layer spans the full width, and box-none lets touches beside the card and the timers through
 * to what lies beneath. Digits of equal width keep a running time from shifting sideways.
 */
const styles = StyleSheet.create({
  layer: { position: 'absolute', top: 0, left: 0, right: 0, zIndex: 70, pointerEvents: 'box-none' },
  column: { marginHorizontal: 16, gap: 8, pointerEvents: 'box-none' },
  title: { color: '#C9CDD3', fontSize: 10, fontWeight: '700', letterSpacing: 0.35, textTransform: 'uppercase' },
  status: { color: BANNER_INK, fontSize: 13, fontWeight: '600' },
  notice: { color: orvaTheme.dangerText, fontSize: 11, fontWeight: '900' },
  metrics: { alignItems: 'center', gap: 1 },
  metric: { color: BANNER_INK, fontSize: 15, fontWeight: '800' },
  timers: { flexDirection: 'row', alignItems: 'flex-start', gap: 8, pointerEvents: 'box-none' },
  timer: {
    minWidth: 88,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: 12,
    backgroundColor: BANNER_CARD,
  },
  timerLabel: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  dot: { width: 6, height: 6, borderRadius: 3 },
  time: { color: BANNER_INK, fontSize: 16, fontWeight: '800', fontVariant: ['tabular-nums'] },
});
