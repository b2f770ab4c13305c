/*
 * Shows the passenger's Bonus balance with its usable and held parts and its local value, and
 * below them the referral code if there is one. The figures come from the wallet state through
 * selectors, while the buttons pass the wallet object to flows that write their results back into
 * that state. The referral block ends either in a note that a referral is linked or in a form for
 * entering a code, depending on the referral that was read.
 */
import { Image, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { orvaAssets } from '../../visual_kit/assets';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaField } from '../../visual_kit/field';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { formatWalletBonus, localValueLine, referralRewardSummary } from './bonus_texts';
import { shareReferralCode, submitReferralCode } from './wallet_flows';
import { Inset, WalletSection } from './wallet_parts';
import { isReferralLinked, referralCodeOf, useWallet, useWalletValue } from './wallet_state';

/**
 * The order counts, since the list is numbered by position: the first key is shown as "1." and the
 * last as "5.". The const assertion keeps the keys as literal types instead of plain strings.
 */
const REFERRAL_STEPS = [
  'bonus.referralStepShare',
  'bonus.referralStepRegister',
  'bonus.referralStepVerify',
  'bonus.referralStepFirstRide',
  'bonus.referralStepAutomaticReward',
] as const;

/**
 * Can be drawn before anything has been read: without a reply, or with a reply whose wallet part
 * is null, the three amounts show a dash.
 */
export function BalanceCard() {
  const { t } = useLanguagePreference();
  // The whole reply is taken and not just its wallet part, because the local valuation stands
  // beside that part and may be there without it.
  const reply = useWalletValue((s) => s.wallet);
  const code = useWalletValue(referralCodeOf);
  // A balance that couldn't be read is not a balance of zero.
  const figure = (name: 'balance' | 'usable_bonus_amount' | 'locked_held_amount') =>
    reply?.wallet ? formatWalletBonus(reply.wallet[name]) : '—';
  return (
    <OrvaPanel accent style={styles.card}>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Text style={orvaText.label}>{t('bonus.availableBonus')}</Text>
          <FittingText smallest={0.5} style={styles.balance}>
            {figure('balance')}
          </FittingText>
        </View>
        <Image
          source={orvaAssets.bonusGiftOrb}
          style={styles.art}
          resizeMode="contain"
          accessible={false}
          aria-hidden
        />
      </View>
      <Text style={orvaText.detail}>{t('bonus.utilityBalance')}</Text>
      <Text style={orvaText.body}>{localValueLine(reply?.local_valuation, t)}</Text>
      <View style={styles.pair}>
        <Part label={t('bonus.usable')} amount={figure('usable_bonus_amount')} />
        <Part label={t('bonus.held')} amount={figure('locked_held_amount')} />
      </View>
      {code !== '' && <ReferralBlock code={code} />}
    </OrvaPanel>
  );
}

/**
 * One labelled amount that takes half of a row. The amount arrives as finished text, so the dash
 * for an unread balance passes through here unchanged.
 */
function Part({ label, amount }: { label: string; amount: string }) {
  return (
    <View style={styles.half}>
      <Inset>
        <View>
          <Text style={orvaText.label}>{label}</Text>
          <FittingText smallest={0.6} style={orvaText.title}>
            {amount}
          </FittingText>
        </View>
      </Inset>
    </View>
  );
}

/**
 * Expects a code that isn't empty, which the balance card checks before it draws this block. The
 * code is the passenger's own, to be shared; the form at the end takes the code of somebody else.
 */
function ReferralBlock({ code }: { code: string }) {
  const { t } = useLanguagePreference();
  const wallet = useWallet();
  const referral = useWalletValue((s) => s.referral);
  // Null unless both rewards are above zero. The rules then list the steps without promising an
  // amount.
  const summary = referralRewardSummary(referral?.reward_policy, t);

  return (
    <>
      <Inset>
        <View>
          <Text style={orvaText.label}>{t('bonus.yourReferralCode')}</Text>
          <FittingText smallest={0.5} style={styles.code}>
            {code}
          </FittingText>
        </View>
      </Inset>
      <OrvaButton label={t('bonus.invitePassenger')} onPress={() => shareReferralCode(wallet, t)} />
      <WalletSection name="referral" title={t('bonus.referralRules')}>
        {summary ? <Text style={orvaText.accent}>{summary}</Text> : null}
        {REFERRAL_STEPS.map((key, index) => (
          <Text key={key} style={orvaText.body}>{`${index + 1}. ${t(key)}`}</Text>
        ))}
      </WalletSection>
      {isReferralLinked(referral) ? <Text style={orvaText.accent}>{t('bonus.referralLinked')}</Text> : <ReferralForm />}
    </>
  );
}

/**
 * The typed code lives in the wallet state and not in the component, because the submitting flow
 * reads it from there and empties it after a success. It also outlasts this form being taken off
 * the page.
 */
function ReferralForm() {
  const { t } = useLanguagePreference();
  const wallet = useWallet();
  // The applying flag is set by the flow for as long as a code is being sent. It locks the field,
  // disables the button and changes the button's label, so the text can't be altered under a
  // running request.
  const { referralInput, applying } = useWalletValue((s) => ({ referralInput: s.referralInput, applying: s.applying }));
  // Typing is stored in capitals whatever the keyboard sends: "ab12" becomes "AB12". Blanks around
  // the code are left in the field and cut off when it is submitted.
  return (
    <>
      <OrvaField
        label={t('bonus.haveReferralCode')}
        placeholder={t('bonus.enterReferralCode')}
        value={referralInput}
        onChangeText={(text) => wallet.set({ referralInput: text.toUpperCase() })}
        autoCapitalize="characters"
        autoCorrect={false}
        locked={applying}
      />
      <OrvaButton
        tone="quiet"
        label={t(applying ? 'bonus.applying' : 'bonus.applyReferralCode')}
        disabled={applying}
        onPress={() => submitReferralCode(wallet)}
      />
    </>
  );
}

/**
 * Two halves in a pair share the row's width evenly. Beside the picture, which has a fixed width
 * of 72, a single half takes what is left, and the balance has to shrink into that.
 */
const styles = StyleSheet.create({
  card: { gap: 12 },
  pair: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  half: { flex: 1 },
  art: { width: 72, height: 72 },
  balance: { color: orvaTheme.text, fontSize: 30, fontWeight: '900' },
  code: { color: orvaTheme.accentStrong, fontSize: 22, fontWeight: '900', letterSpacing: 1.5 },
});
