import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import type { AppLanguage } from '../../../localisation/languages';
import { s } from '../../../visual_kit/shop/kit_styles';
import { BuyerShoppingContext, colors, useBusinessVisual, useWorkVisual } from '../../../visual_kit/shop/looks';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import { Blockers } from '../controls/blockers';
import { Button } from '../controls/button';
import { Card } from '../controls/card';
import { Notice } from '../controls/notice';
import { languageFromT, type Translate } from '../copy/language_from_t';
import { BusinessHeader } from '../looks/business/business_header';
import type { HeaderProps } from '../looks/control_props';
import { WorkHeader } from '../looks/work/work_header';
import { bareCode, blockerText } from '../recovery/eligibility';
import { recoveryMessage } from '../recovery/recovery_copy';
import { recoveryKind } from '../recovery/recovery_kind';
import { AutomaticRead, AutomaticReadProvider } from './automatic_read';
import { FrameViewport } from './frame_viewport';
import { PendingActions, type PendingHandlers } from './pending_actions';
import { RecoveryCard, type RecoveryIssue } from './recovery_card';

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
  pending,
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
  return (
    <AutomaticReadProvider
      blocked={busy || readBlocked}
      inactive={inactive}
      identity={readIdentity || pageKey || title}
      watch={watchProtocol}
    >
      <BuyerShoppingContext value={shoppingLanguage}>
        <SafeAreaView style={s.page}>
          {inactive ? (
            <View style={s.content}>
              <Notice text={t('kelvo.sessionPaused')} />
            </View>
          ) : (
            header
          )}
          <FrameViewport pageKey={pageKey} inactive={inactive}>
            {!header && (
              <View style={[s.row, styles.titleRow]}>
                {back && <Button title={t('kelvo.back')} secondary onPress={back} />}
                {title ? (
                  <OrvaText role="heading" style={[s.title, styles.title]}>
                    {title}
                  </OrvaText>
                ) : null}
                {toolbar}
              </View>
            )}
            {busy && <ActivityIndicator aria-label={t('kelvo.loading')} color={colors.accent} style={styles.busy} />}
            {onRefresh && <AutomaticRead onRead={onRefresh} blocked={locked || readBlocked} />}
            {recovery && <RecoveryCard issue={recovery} language={language} lastReadAt={lastReadAt} />}
            {pending && (
              <PendingActions
                key={JSON.stringify([readIdentity, pageKey])}
                t={t}
                language={language}
                error={error}
                locked={locked}
                onReconcile={onReconcile}
                onRetryOriginal={onRetryOriginal}
                onAbandon={onAbandon}
              />
            )}
            {error && !recovery ? <ErrorCard error={error} language={language} t={t} /> : null}
            {pending && <Notice text={t('kelvo.unknownResult')} />}
            {/* Never flattened: Android would move the content to another parent, and its field would lose the focus. */}
            <View collapsable={false} style={locked && styles.untouchable}>
              {children}
            </View>
          </FrameViewport>
          {!inactive && footer}
        </SafeAreaView>
      </BuyerShoppingContext>
    </AutomaticReadProvider>
  );
}

/** The default and the buyer's look have none: their title row scrolls with the content. */
function useLookHeader(header: HeaderProps): ReactNode {
  const business = useBusinessVisual();
  const work = useWorkVisual();
  return business ? <BusinessHeader {...header} /> : work && <WorkHeader {...header} />;
}

export function ErrorCard({ error, language, t }: { error: string; language: AppLanguage; t: Translate }) {
  const kind = recoveryKind(error);
  return (
    <Card>
      {kind === 'business' || blockerText(t, bareCode(error)) ? (
        <Blockers values={[error]} language={language} t={t} />
      ) : (
        <Notice text={recoveryMessage(kind, language)} />
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  titleRow: { columnGap: 12, marginBottom: 6 },
  title: { flexGrow: 1, flexBasis: 160 },
  busy: { position: 'absolute', top: 4, alignSelf: 'center', zIndex: 1 },
  untouchable: { pointerEvents: 'none' },
});
