/*
 * Draws the Bonus part of a ride sheet: an error with ways out of it, a line while checking, and a
 * card with the switch and the split of the fare. What appears follows from flags derived from the
 * inputs on each render. No choice is stored here: a press calls back to the owner, and the
 * drawing changes once new inputs arrive. The amounts come ready from the preview and are merely
 * formatted.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { showAlert } from '../../platform/dialogs';
import { onFirstTap } from '../../platform/double_tap';
import { FittingText } from '../../platform/fitting_text';
import { orvaTheme } from '../../visual_kit/theme';
import type { BonusSplitPreview } from '../records';
import {
  type BonusSectionInputs,
  bonusPercentText,
  bonusRatingText,
  bonusSectionState,
  bonusUnavailableAlertMessage,
} from './bonus_section_state';
import { bonusText, isPositiveFigure, moneyText } from './price_table';
import { highlighted, RowIcon, SheetButton, SwitchDrawing, sheetCard } from './sheet_controls';

/** Lets the passenger pay a part with Bonus, and says how the fare would be shared or why not. */
export function BonusSection({
  currency,
  locked,
  ...inputs
}: BonusSectionInputs & { currency: string; locked: boolean }) {
  const { t } = useLanguagePreference();
  // Each block below asks a flag of its own, so which of them can appear together is settled by
  // this function and not by the markup.
  const state = bonusSectionState(inputs);
  const { bonusPreview: preview, bonusPreviewError, onRefreshBonusPreview, onContinueWithoutBonus } = inputs;
  // Put together even while there is no preview, hence the `?.`, but drawn only with one. A
  // passenger without a rating gets the text for newcomers. The same line serves as a warning when
  // the rating blocks Bonus and as the last line of the split.
  const ratingLine = `★ ${bonusRatingText(inputs) ?? t('home.newPassengerRating')} · ${t('home.bonusRatingLimitShort')} ${bonusPercentText(preview?.rating_cap_percent)}`;
  // Retry waits for a running check to end, while going on without Bonus is held back by `locked`
  // alone, so a slow check does not keep the passenger from leaving it. Retry is left out when the
  // owner gives no way to refresh.
  return (
    <>
      {state.showsError && (
        <View style={styles.message}>
          <Text role="alert" accessibilityLiveRegion="assertive" style={styles.messageText}>
            {bonusPreviewError}
          </Text>
          <View style={styles.buttons}>
            {onRefreshBonusPreview && (
              <SheetButton
                label={t('payments.retry')}
                disabled={locked || state.loading}
                onPress={onRefreshBonusPreview}
                style={styles.grow}
              />
            )}
            {state.offersToDropBonus && (
              <SheetButton
                label={t('home.continueWithoutBonus')}
                disabled={locked}
                onPress={onContinueWithoutBonus}
                style={styles.grow}
              />
            )}
          </View>
        </View>
      )}
      {state.showsChecking && (
        <Text
          accessibilityLiveRegion="polite"
          style={[styles.message, styles.messageText]}
        >{`Bonus · ${t('home.checking')}`}</Text>
      )}
      {state.showsCard && (
        <View style={[styles.card, state.selected && highlighted]}>
          <BonusSwitch inputs={inputs} locked={locked} />
          {state.offersToContinue && (
            <SheetButton label={t('home.continueWithoutBonus')} disabled={locked} onPress={onContinueWithoutBonus} />
          )}
          {state.ratingBlocked && preview && <Text style={styles.warning}>{ratingLine}</Text>}
          {state.minimumForbidden && <Text style={styles.warning}>{t('home.bonusMinimumForbidden')}</Text>}
          {state.showsSplit && preview && <BonusSplit preview={preview} currency={currency} ratingLine={ratingLine} />}
        </View>
      )}
    </>
  );
}

/**
 * Derives its flags from the same inputs as the section around it, so the two cannot disagree
 * within one render.
 */
function BonusSwitch({ inputs, locked }: { inputs: BonusSectionInputs; locked: boolean }) {
  const { t } = useLanguagePreference();
  const { bonusPreview: preview, onToggleBonusSplit } = inputs;
  const { ready, authenticated, loading, selected, usable, hasBalance, ratingBlocked } = bonusSectionState(inputs);
  // Bonus that is not usable is missing here, because such a press is not ignored: it is answered
  // with the reason.
  const ignoresPress = locked || loading || !ready;
  // Both the line under the title and the spoken hint, so the two change together; without a
  // balance neither is given.
  const balance = `${t('home.bonusBalance')}: ${bonusText(preview?.passenger_bonus_balance)}`;
  const press = () => {
    // The row is marked with `aria-disabled` but not `disabled`, so a press can still arrive and
    // has to be turned away here.
    if (ignoresPress) return;
    // The same callback switches Bonus on and off, as the owner knows the present choice. When the
    // rating is what blocks it, the alert has an empty title and the message stands alone.
    if (usable) onToggleBonusSplit?.();
    else showAlert(ratingBlocked ? '' : t('home.bonusUnavailableTitle'), t(bonusUnavailableAlertMessage(preview)));
  };
  // To assistive technology the switch is disabled whenever a press would not toggle it, even
  // where that press still opens the explanation. `pressed` comes last and replaces the opacity of
  // `dimmed`, so a dimmed row goes from 0.62 to 0.78 while held. With Bonus off, the icon colours
  // are left to `RowIcon`.
  return (
    <Pressable
      role="switch"
      aria-label={t('home.useBonus')}
      accessibilityHint={hasBalance ? balance : undefined}
      aria-checked={selected}
      aria-disabled={ignoresPress || !usable}
      onPress={onFirstTap(press)}
      style={({ pressed }) => [
        styles.switch,
        (ignoresPress || !authenticated || !usable) && styles.dimmed,
        pressed && styles.pressed,
      ]}
    >
      <RowIcon
        name={selected ? 'check' : 'account-balance-wallet'}
        color={selected ? orvaTheme.accentInk : undefined}
        fill={selected ? orvaTheme.accent : undefined}
      />
      <View style={styles.texts}>
        <Text style={styles.title}>{t('home.useBonus')}</Text>
        {hasBalance && <Text style={styles.balance}>{balance}</Text>}
      </View>
      <SwitchDrawing on={selected} />
    </Pressable>
  );
}

/**
 * Sets the money still to pay on the left against the Bonus that moves on the right: what the
 * driver is credited, the platform's fee and what the passenger is debited in total. A fee that is
 * not positive gets no line, so a fee of 0 leaves no empty entry. None of the figures is worked
 * out or checked against the others here.
 */
function BonusSplit({
  preview,
  currency,
  ratingLine,
}: {
  /**
   * Not optional: the section draws the split only once a preview is there.
   */
  preview: BonusSplitPreview;
  currency: string;
  ratingLine: string;
}) {
  const { t } = useLanguagePreference();
  // The plus marks this as a credit to the driver; the debit further down is told apart by its
  // label and the line above it.
  const driverShare = `+ ${bonusText(preview.driver_bonus_credit)}`;
  return (
    <View style={styles.split}>
      <View style={styles.cash}>
        <Text style={styles.badge}>{t('home.splitPay')}</Text>
        <FittingText smallest={0.6} style={styles.cashAmount}>
          {moneyText(preview.cash_card_portion, currency)}
        </FittingText>
      </View>
      <View style={styles.shares}>
        <FittingText smallest={0.6} style={styles.driverShare}>
          {driverShare}
        </FittingText>
        <Text style={styles.shareText}>{t('home.bonusDriverPartShort')}</Text>
        {isPositiveFigure(preview.platform_bonus_fee) && (
          <Text style={styles.shareText}>
            {bonusText(preview.platform_bonus_fee)} {t('home.bonusFeeShort')}
          </Text>
        )}
        <Text style={[styles.shareText, styles.debit]}>
          {t('home.bonusTotalDebitShort')}: {bonusText(preview.passenger_bonus_debit)}
        </Text>
        <Text style={styles.shareText}>{ratingLine}</Text>
      </View>
    </View>
  );
}

/**
 * In the split, `cash` and `shares` divide the width 5 to 6 after the gap: of 342, 12 go to the
 * gap, 150 to the money and 180 to the Bonus lines. `cashAmount` is stretched because its column
 * aligns to the start, and the shrinking text needs the full column to measure against. `buttons`
 * wraps and `grow` fills, so two long labels take a line each. `debit` must follow `shareText` in
 * the style list for its colour to win.
 */
const styles = StyleSheet.create({
  message: { ...sheetCard, gap: 10, padding: 12 },
  messageText: { color: orvaTheme.text, fontSize: 14, lineHeight: 19 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  grow: { flexGrow: 1 },
  card: { ...sheetCard, gap: 10, padding: 12 },
  switch: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  dimmed: { opacity: 0.62 },
  pressed: { opacity: 0.78 },
  texts: { flex: 1 },
  title: { color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '700' },
  balance: { color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 18 },
  warning: { color: orvaTheme.warning, fontSize: 13, lineHeight: 18 },
  split: { flexDirection: 'row', gap: 12, paddingTop: 10, borderTopWidth: 1, borderColor: orvaTheme.border },
  cash: { flex: 5, alignItems: 'flex-start', gap: 6 },
  badge: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 8,
    overflow: 'hidden',
    color: orvaTheme.accentInk,
    backgroundColor: orvaTheme.accent,
    fontSize: 12,
    lineHeight: 16,
    fontWeight: '800',
  },
  cashAmount: { alignSelf: 'stretch', color: orvaTheme.text, fontSize: 22, lineHeight: 28, fontWeight: '800' },
  shares: { flex: 6, gap: 2 },
  driverShare: { color: orvaTheme.accent, fontSize: 15, lineHeight: 20, fontWeight: '800', textAlign: 'right' },
  shareText: { color: orvaTheme.textSecondary, fontSize: 12, lineHeight: 17, textAlign: 'right' },
  debit: { marginTop: 4, paddingTop: 5, borderTopWidth: 1, borderColor: orvaTheme.border, color: orvaTheme.text },
});
