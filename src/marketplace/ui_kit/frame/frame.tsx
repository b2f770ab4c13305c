import { type ReactNode, useCallback, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { PageArea } from '../../../visual_kit/above_keyboard';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { BuyerShoppingContext, useBusinessVisual, useWorkVisual } from '../../../visual_kit/shop/looks';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { LIFECYCLE_RETRY_AVAILABLE } from '../../runtime/settlement/families';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import { Button } from '../controls/button';
import { Notice } from '../controls/notice';
import { languageFromT, type Translate } from '../copy/language_from_t';
import { BusinessHeader } from '../looks/business/business_header';
import type { HeaderProps } from '../looks/control_props';
import { WorkHeader } from '../looks/work/work_header';
import { absenceText } from '../recovery/recovery_copy';
import { AutomaticRead, AutomaticReadProvider } from './automatic_read';
import { ErrorCard } from './error_card';
import { FrameViewport } from './frame_viewport';
import { InactiveNotice } from './inactive_notice';
import { PendingActions, type PendingHandlers } from './pending_actions';
import { RecoveryCard, type RecoveryIssue } from './recovery_card';
import { FrameWaysOut, TakeOverPending } from './unsettled_write';

export type FrameProps = PendingHandlers & {
  t: Translate;
  title?: string;
  children?: ReactNode;
  back?: () => void;
  /** Stands fixed above the content, in place of the row with `back`, `title` and `toolbar`. */
  header?: ReactNode;
  toolbar?: ReactNode;
  footer?: ReactNode;
  busy?: boolean;
  /** The page's session is paused. */
  inactive?: boolean;
  /** A write's result is still unknown. */
  pending?: boolean;
  /** Why the last check can't settle it. That is its answer, not a failure. */
  verdict?: string | null;
  /** A code, perhaps with a detail behind a colon. It never shows as it is. */
  error?: string | null;
  recovery?: RecoveryIssue | null;
  lastReadAt?: number | null;
  recoveryLanguage?: AppLanguage;
  /** Turns on the buyer's look. */
  shoppingLanguage?: AppLanguage | null;
  /** A new one scrolls to the top. */
  pageKey?: string;
  /** The page's automatic read. */
  onRefresh?: () => unknown;
  readIdentity?: string;
  readBlocked?: boolean;
  watchProtocol?: ProtocolWatch;
};

/** The page that every marketplace screen is drawn in. */
export function Frame({
  t,
  title,
  children,
  back,
  header: ownHeader,
  toolbar,
  footer,
  busy = false,
  inactive = false,
  pending = false,
  verdict = null,
  error,
  recovery,
  lastReadAt,
  recoveryLanguage,
  shoppingLanguage = null,
  pageKey,
  onRefresh,
  readIdentity,
  readBlocked = false,
  watchProtocol,
  onReconcile,
  onRetryOriginal,
  onAbandon,
}: FrameProps) {
  const language = recoveryLanguage ?? shoppingLanguage ?? languageFromT(t);
  const locked = busy || inactive;
  const lookHeader = useLookHeader({ title, back, toolbar });
  const header = ownHeader || lookHeader;
  const { isTakenOver, take } = usePendingTakeOver(pending ? onRefresh : undefined);
  const isOffered = pending || isTakenOver;
  const takeOver = useMemo(() => ({ take, isOffered }), [take, isOffered]);
  const openWrite =
    pending && !isTakenOver ? (
      <>
        <Notice text={t('kelvo.unknownResult')} />
        {verdict && <Notice text={absenceText(verdict, language)} />}
        <PendingActions
          key={JSON.stringify([readIdentity, pageKey])}
          t={t}
          language={language}
          mayRetry={verdict === LIFECYCLE_RETRY_AVAILABLE}
          mayAbandon={verdict !== null}
          locked={locked}
          onReconcile={onReconcile}
          onRetryOriginal={onRetryOriginal}
          onAbandon={onAbandon}
        />
      </>
    ) : null;
  return (
    <AutomaticReadProvider
      blocked={busy || readBlocked}
      inactive={inactive}
      identity={readIdentity || pageKey || title}
      watch={watchProtocol}
    >
      <BuyerShoppingContext value={shoppingLanguage}>
        <PageArea style={kitStyles.page}>
          {inactive ? (
            <View style={kitStyles.content}>
              <InactiveNotice t={t} />
            </View>
          ) : (
            header
          )}
          <FrameViewport
            pageKey={pageKey}
            inactive={inactive}
            overlay={
              busy && (
                <ActivityIndicator aria-label={t('kelvo.loading')} color={orvaColors.accent} style={styles.busy} />
              )
            }
          >
            {!header && (
              <View style={[kitStyles.row, styles.titleRow]}>
                {back && <Button title={t('kelvo.back')} secondary onPress={back} />}
                {title ? (
                  <OrvaText role="heading" maxFontSizeMultiplier={1.3} style={[kitStyles.title, styles.title]}>
                    {title}
                  </OrvaText>
                ) : null}
                {toolbar}
              </View>
            )}
            {onRefresh && <AutomaticRead onRead={onRefresh} blocked={locked || readBlocked} />}
            {recovery && <RecoveryCard issue={recovery} language={language} lastReadAt={lastReadAt} />}
            {openWrite}
            {error && !recovery ? <ErrorCard error={error} language={language} t={t} /> : null}
            {/* Never flattened: Android would move the content to another parent, and its field would lose the focus. */}
            <View collapsable={false} style={locked && styles.untouchable}>
              <TakeOverPending value={takeOver}>
                <FrameWaysOut value={openWrite}>{children}</FrameWaysOut>
              </TakeOverPending>
            </View>
          </FrameViewport>
          {!inactive && footer}
        </PageArea>
      </BuyerShoppingContext>
    </AutomaticReadProvider>
  );
}

/** One "Check" on a page. When the part that drew it is gone, the write is likely settled, so the page reads again. */
function usePendingTakeOver(refresh: (() => unknown) | undefined) {
  const [parts, setParts] = useState(0);
  const take = useCallback(() => {
    setParts((count) => count + 1);
    return () => setParts((count) => count - 1);
  }, []);
  const isTakenOver = parts > 0;
  const released = useEffectEvent(() => void refresh?.());
  useEffect(() => (isTakenOver ? () => released() : undefined), [isTakenOver]);
  return { isTakenOver, take };
}

/** The default and the buyer's look have none: their title row scrolls with the content. */
function useLookHeader(header: HeaderProps): ReactNode {
  const business = useBusinessVisual();
  const work = useWorkVisual();
  return business ? <BusinessHeader {...header} /> : work && <WorkHeader {...header} />;
}

const styles = StyleSheet.create({
  titleRow: { columnGap: 12, marginBottom: 6 },
  title: { flexGrow: 1, flexBasis: 160 },
  // On a disc of its own, in sight wherever the page is scrolled, and off its headline.
  busy: {
    position: 'absolute',
    bottom: 8,
    alignSelf: 'center',
    padding: 4,
    borderRadius: 14,
    backgroundColor: orvaColors.surface,
    pointerEvents: 'none',
  },
  untouchable: { pointerEvents: 'none' },
});
