/*
 * Shows a passenger what to send by phone transfer, lets each detail be copied, and offers the
 * button that reports the transfer as sent. The settlement comes in through props and is turned
 * into three details, from which the rows, the copy buttons and the check for completeness are all
 * drawn. Reporting and refreshing are handed to the caller's callbacks, so the card moves on when
 * a new settlement arrives. Its own state is just the short notice after a copy. The same card,
 * drawn unseen with sample values, also holds the place for a compact card that is still to come.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrencyAmount, formatExactDecimalAmount } from '../../localisation/exact_money';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerTextKey } from '../../localisation/text_keys';
import { clipboard } from '../../platform/clipboard';
import { useUnseen } from '../../toolkit/screen/just_changed';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { paper } from '../paper_styles';
import { type PhoneTransferSettlement, stateTranslationKey } from './settlement_record';

/**
 * Long enough to read one word or a short sentence; a further copy starts the time anew.
 */
const NOTICE_MS = 1800;

/**
 * What is read and what is copied differ: a masked number is shown but leaves `copied` empty, and
 * an amount is shown with its currency but copied without it. An empty `copied` means that the
 * detail can't be used.
 */
type Detail = { label: PassengerTextKey; shown: string; copied: string; copyLabel: PassengerTextKey };

/** `from` is the label of what was copied. */
type CopyResult = { from: PassengerTextKey; ok: boolean };

/**
 * Holds one notice at a time for the whole card, so a second copy replaces the notice of the
 * first.
 */
function useCopy() {
  const [notice, setNotice] = useState<CopyResult | null>(null);
  useEffect(() => {
    if (!notice) return;
    // Each copy sets a new object, even for the same detail, so this effect runs again and the old
    // timer is cleared. With copies at 0 and 1000 ms the notice goes at 2800 ms, not at 1800.
    const timer = setTimeout(() => setNotice(null), NOTICE_MS);
    return () => clearTimeout(timer);
  }, [notice]);
  async function copy(from: PassengerTextKey, text: string): Promise<void> {
    // Empty text is reported as a failure and leaves the clipboard as it was.
    let ok = text !== '';
    if (ok) {
      // The rejection is caught here because the buttons don't wait for this promise; it would
      // otherwise go unhandled and no notice would appear.
      await clipboard.setText(text).catch(() => {
        ok = false;
      });
    }
    // Set after the clipboard has answered, so success isn't claimed too early.
    setNotice({ from, ok });
  }
  return { notice, copy };
}

/**
 * A failure interrupts a screen reader as an alert, while a success waits its turn.
 */
function CopyNotice({ ok }: { ok: boolean }) {
  const { t } = useLanguagePreference();
  return (
    <View style={styles.notice}>
      <Text
        role={ok ? undefined : 'alert'}
        accessibilityLiveRegion={ok ? 'polite' : 'assertive'}
        style={ok ? orvaText.accent : paper.failure}
      >
        {t(ok ? 'phoneTransfer.copySuccess' : 'phoneTransfer.copyFailed')}
      </Text>
    </View>
  );
}

/**
 * The part of the record that the card reads. Being narrower than the validated record, it lets
 * the sample below do without the other fields.
 */
type ShownSettlement = Pick<
  PhoneTransferSettlement,
  | 'state'
  | 'terminal'
  | 'expected_amount'
  | 'currency_code'
  | 'transfer_comment'
  | 'recipient_revealed_for_exact_settlement'
> & { recipient: Pick<PhoneTransferSettlement['recipient'], 'identifier' | 'mask'> };

/**
 * Chosen to take the height of a usual compact card: the awaited state brings the report button,
 * and the filled details with the revealed flag keep the warning about unavailable details out.
 * The values are never seen, but an empty one would change the layout.
 */
const SPECIMEN: ShownSettlement = {
  state: 'AWAITING_TRANSFER',
  terminal: false,
  expected_amount: '10',
  currency_code: 'USD',
  recipient: { identifier: '+10000000000', mask: '' },
  transfer_comment: 'Ride ORVA-000000',
  recipient_revealed_for_exact_settlement: true,
};

/** Keeps the compact card's room until it comes, or it would push away the buttons below it under a finger. */
export function SettlementRoom({ children }: { children: ReactNode }) {
  // The card requires both callbacks, but here its copy and report buttons are disabled and the
  // refresh button isn't drawn for a compact awaited card.
  const idle = () => {};
  return (
    <View>
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.blank}>
        <PassengerPhoneTransferSettlementCard
          compact
          disabled
          submitting={false}
          errorCode={null}
          settlement={SPECIMEN}
          onReportSent={idle}
          onRefresh={idle}
        />
      </View>
      <View style={styles.meanwhile}>{children}</View>
    </View>
  );
}

/**
 * Draws one settlement in two forms. The full form has a title, the state in words, a box for each
 * detail and a button to copy them together; the compact form puts the copy buttons beside the
 * values and leaves those extras out.
 */
export function PassengerPhoneTransferSettlementCard({
  settlement,
  submitting,
  errorCode,
  onReportSent,
  onRefresh,
  compact = false,
  disabled = false,
}: {
  settlement: ShownSettlement;
  submitting: boolean;
  /**
   * Any code that isn't empty brings the same general message; the code itself isn't shown.
   */
  errorCode: string | null;
  onReportSent: () => void;
  onRefresh: () => void;
  /**
   * Also decides where the notice goes: once at the end of the compact panel, or beside the
   * pressed button in the full card.
   */
  compact?: boolean;
  /** Of a card that is drawn unseen: a keyboard mustn't find its buttons. */
  disabled?: boolean;
}) {
  const { t } = useLanguagePreference();
  const { notice, copy } = useCopy();
  const { state, expected_amount, currency_code } = settlement;
  const isAwaited = state === 'AWAITING_TRANSFER';
  const unseen = useUnseen(state);
  // Trimmed before use, so that a value of mere spaces counts as missing and stray spaces don't
  // reach a banking app.
  const [number, note] = [settlement.recipient.identifier.trim(), settlement.transfer_comment.trim()];
  const recipient: Detail = {
    label: 'phoneTransfer.recipient',
    shown: number || settlement.recipient.mask || '-',
    copied: number,
    copyLabel: 'phoneTransfer.copyRecipient',
  };
  // An amount that can't be formatted gives an empty `copied`, which disables its button and makes
  // the details incomplete.
  const amount: Detail = {
    label: 'phoneTransfer.amount',
    shown: formatCurrencyAmount(expected_amount, currency_code),
    copied: formatExactDecimalAmount(expected_amount) ?? '',
    copyLabel: 'phoneTransfer.copyAmount',
  };
  const comment: Detail = {
    label: 'phoneTransfer.comment',
    shown: note || '-',
    copied: note,
    copyLabel: 'phoneTransfer.copyComment',
  };
  const details = [recipient, amount, comment];
  // Decides whether money may be asked for. A recipient known just by its mask fails here, since
  // its `copied` is empty even though something is shown.
  const isComplete = settlement.recipient_revealed_for_exact_settlement && details.every(({ copied }) => copied !== '');
  // Built from the shown texts, so the amount carries its currency, as in "Amount: 12.35 USD". The
  // "-" of a missing detail can't be copied this way, because the button is disabled until the
  // details are complete.
  const allDetails = details.map(({ label, shown }) => `${t(label)}: ${shown}`).join('\n');

  // The full card is longer than a small screen: at its top, nobody would see the notice of the lower buttons.
  const noticeAt = (from: PassengerTextKey) =>
    !compact && notice?.from === from ? <CopyNotice ok={notice.ok} /> : null;
  const copyButton = ({ label, copied, copyLabel }: Detail) => (
    <OrvaButton
      tone="quiet"
      label={t(compact ? 'phoneTransfer.copyAction' : copyLabel)}
      accessibilityLabel={t(copyLabel)}
      disabled={disabled || copied === ''}
      onPress={() => copy(label, copied)}
      style={styles.copy}
    />
  );

  // The amount to pay always stands on top. The compact card has its copy button there and so
  // leaves the amount out of the rows below, while the full card repeats it as a row.
  return (
    <View role="group" aria-label={t('phoneTransfer.title')}>
      <OrvaPanel accent style={compact && styles.compact}>
        <Text style={paper.kicker}>{t('phoneTransfer.method')}</Text>
        {!compact && (
          <>
            <Text role="heading" style={orvaText.section}>
              {t('phoneTransfer.title')}
            </Text>
            <Text accessibilityLiveRegion="polite" style={orvaText.detail}>
              {t(stateTranslationKey(state))}
            </Text>
          </>
        )}
        <View style={[paper.line, styles.wrapping]}>
          <View style={styles.value}>
            <Text style={orvaText.label}>{t('phoneTransfer.toPay')}</Text>
            <Text style={compact ? paper.heading : paper.amount}>{amount.shown}</Text>
          </View>
          {compact && copyButton(amount)}
        </View>
        {(compact ? [recipient, comment] : details).map((detail) => (
          <View key={detail.label} style={compact ? [paper.line, styles.wrapping] : paper.box}>
            <View style={compact && styles.value}>
              <Text style={orvaText.label}>{t(detail.label)}</Text>
              <Text selectable style={compact && detail === comment ? orvaText.body : orvaText.title}>
                {detail.shown}
              </Text>
            </View>
            {copyButton(detail)}
            {noticeAt(detail.label)}
          </View>
        ))}
        {!compact && (
          <>
            <View>
              <OrvaButton
                tone="quiet"
                label={t('phoneTransfer.copyAll')}
                disabled={!isComplete}
                onPress={() => copy('phoneTransfer.copyAll', allDetails)}
              />
              {noticeAt('phoneTransfer.copyAll')}
            </View>
            <Text style={orvaText.detail}>{t('phoneTransfer.bankInstruction')}</Text>
          </>
        )}
        <Text style={paper.warning}>
          {t(compact ? 'phoneTransfer.recipientNameWarningCompact' : 'phoneTransfer.recipientNameWarning')}
        </Text>
        {isAwaited && !isComplete && (
          <Text role="alert" accessibilityLiveRegion="assertive" style={paper.failure}>
            {t('phoneTransfer.detailsUnavailable')}
          </Text>
        )}
        {errorCode ? (
          <Text role="alert" accessibilityLiveRegion="assertive" style={paper.failure}>
            {t('phoneTransfer.actionFailed')}
          </Text>
        ) : null}
        {isAwaited && (
          <OrvaButton
            label={t('phoneTransfer.reportSent')}
            busy={submitting}
            disabled={disabled || !isComplete}
            onPress={onReportSent}
            style={unseen}
          />
        )}
        {state === 'PASSENGER_REPORTED_SENT' && (
          <Text accessibilityLiveRegion="polite" style={orvaText.body}>
            {t('phoneTransfer.waitDriver')}
          </Text>
        )}
        {state === 'DRIVER_CONFIRMED_RECEIVED' && (
          <Text accessibilityLiveRegion="polite" style={orvaText.accent}>
            {t('phoneTransfer.driverConfirmed')}
          </Text>
        )}
        {state === 'PROBLEM_REPORTED' && (
          <Text role="alert" accessibilityLiveRegion="assertive" style={paper.failure}>
            {t('phoneTransfer.problemReported')}
          </Text>
        )}
        {!settlement.terminal && !(compact && isAwaited) && (
          <OrvaButton tone="quiet" label={t('phoneTransfer.refresh')} onPress={onRefresh} />
        )}
        {compact && notice && <CopyNotice ok={notice.ok} />}
      </OrvaPanel>
    </View>
  );
}

/**
 * `blank` hides by opacity because the hidden card must still take up its space. `notice` is
 * positioned absolutely, so that its coming and going doesn't move the buttons, and it lets
 * touches through to what it covers.
 */
const styles = StyleSheet.create({
  blank: { opacity: 0, pointerEvents: 'none' },
  // At the top: in large text the room is higher than the screen.
  meanwhile: { ...StyleSheet.absoluteFill, gap: 8 },
  compact: { padding: 12, gap: 6, borderRadius: orvaTheme.radius.md },
  wrapping: { flexWrap: 'wrap', columnGap: 8, rowGap: 4 },
  value: { flexGrow: 1, flexShrink: 1 },
  copy: { minHeight: 44, paddingHorizontal: 10, paddingVertical: 4 },
  notice: {
    position: 'absolute',
    top: 6,
    right: 8,
    maxWidth: '90%',
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: orvaTheme.radius.sm,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: orvaTheme.canvas,
    pointerEvents: 'none',
  },
});
