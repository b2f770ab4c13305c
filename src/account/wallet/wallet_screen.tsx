/*
 * Draws a passenger's bonus wallet, or the invitation that stands in its place. The screen makes
 * one wallet store, starts `loadBonusWallet` on it and hands it down through `WalletContext`,
 * where the sections read it and start their own flows. While `loading` is set, the loading screen
 * takes the whole page; after that `view` picks the body: sign in, verify, or the wallet. A failed
 * load is drawn among the sections with a retry, and a failure card below the window's edge is
 * scrolled into sight once.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { type LayoutRectangle, type ScrollView, Text, useWindowDimensions, View } from 'react-native';
import { failureText } from '../../localisation/failure_text';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { TextKey } from '../../localisation/text_keys';
import type { PassengerScreenProps } from '../../navigation/routes';
import { showAlert } from '../../platform/dialogs';
import { shortId } from '../../post_ride/ride_words';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaLoadingScreen, OrvaPage } from '../../visual_kit/page';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { BalanceCard } from './balance_card';
import { guestBenefitKeys } from './bonus_texts';
import { loadBonusWallet } from './wallet_flows';
import { TextLines } from './wallet_parts';
import { Campaigns, History, Notifications, RideHold, RideRules } from './wallet_sections';
import { createWallet, useWallet, useWalletValue, WalletContext } from './wallet_state';

export function WalletScreen({ navigation, route }: PassengerScreenProps<'WalletScreen'>) {
  const { t, language } = useLanguagePreference();
  // The function itself is passed, so React calls it on the first render and keeps that store for
  // the later ones.
  const [wallet] = useState(createWallet);
  const page = useRef<ScrollView>(null);
  const { loading, view, guestBenefits } = useScreenValue(wallet, (s) => ({
    loading: s.loading,
    view: s.view,
    guestBenefits: s.guestBenefits,
  }));

  // The dialog is put in before the load starts, so a load that has something to say finds it. A
  // change of `t` or `language` runs this again, which renews the dialog's texts and also loads
  // the wallet anew.
  useEffect(() => {
    wallet.alert = (title, message, failure) => showAlert(t(title), failureText(failure, t(message), language));
    void loadBonusWallet(wallet);
    return () => {
      // A flow may still finish after the screen has gone; the empty function keeps its dialog
      // from opening over another screen.
      wallet.alert = () => {};
    };
  }, [wallet, t, language]);

  if (loading) return <OrvaLoadingScreen text={t('bonus.loadingWallet')} />;
  // A guest gets the general subtitle even when the route carries an id, because the value is then
  // `false`.
  const passengerId = view !== 'guest' && route.params?.passengerId;
  return (
    <WalletContext value={wallet}>
      <OrvaPage scrollRef={page}>
        <OrvaHeader
          title={t('bonus.walletTitle')}
          subtitle={
            passengerId ? fillText(t('bonus.passengerWithId'), { id: shortId(passengerId) }) : t('bonus.passengerBonus')
          }
          onClose={navigation.goBack}
        />
        {view === 'guest' && (
          <Invitation
            title="bonus.signInEarnUse"
            lines={guestBenefitKeys(guestBenefits)}
            action="bonus.signIn"
            onPress={() => navigation.navigate('Login')}
          />
        )}
        {view === 'verification' && (
          <Invitation
            title="bonus.verificationRequiredTitle"
            lines={['bonus.verificationRequiredBody']}
            action="bonus.verifyNow"
            onPress={() => navigation.navigate('PassengerVerificationScreen')}
          />
        )}
        {view === 'wallet' && <WalletView page={page} />}
      </OrvaPage>
    </WalletContext>
  );
}

/** What stands between a person and their wallet. The texts are keys. */
function Invitation(props: { title: TextKey; lines: readonly TextKey[]; action: TextKey; onPress: () => void }) {
  const { t } = useLanguagePreference();
  return (
    <OrvaPanel accent style={{ gap: 12 }}>
      <Text style={orvaText.label}>{t('bonus.benefits')}</Text>
      <Text style={orvaText.section}>{t(props.title)}</Text>
      <TextLines keys={props.lines} />
      <OrvaButton label={t(props.action)} onPress={props.onPress} />
    </OrvaPanel>
  );
}

function WalletView({ page }: { page: RefObject<ScrollView | null> }) {
  const { t } = useLanguagePreference();
  const wallet = useWallet();
  const { height } = useWindowDimensions();
  const revealed = useRef(false);
  const failure = useWalletValue((s) => s.failure);
  const reload = () => loadBonusWallet(wallet);

  // A load draws the page anew from its top, where the earlier balance would pass for the present one.
  function reveal(card: LayoutRectangle): void {
    // The card's bottom edge is compared with the window as if the page were unscrolled. In a
    // window 800 high, a card at 700 that is 200 high ends at 900, so the page goes to 300 and the
    // card's top lands about halfway down.
    const isHidden = card.y + card.height > height;
    if (isHidden && !revealed.current) page.current?.scrollTo({ y: card.y - height / 2, animated: false });
    // Set by the first layout, scrolled or not, so later layouts leave the reader's position
    // alone. The loading screen takes this view away, and the mark with it, so a failure after the
    // next load can be revealed again.
    revealed.current = true;
  }

  return (
    <>
      <BalanceCard />
      <RideRules />
      <Notifications />
      <Campaigns />
      <RideHold />
      {failure && (
        <View onLayout={(event) => reveal(event.nativeEvent.layout)}>
          <OrvaReadOutcome
            failure={failure}
            title={t('bonus.walletUnavailable')}
            fallback={t('bonus.walletUnavailable')}
            hint={t('bonus.tapToRetry')}
            onRetry={reload}
          />
        </View>
      )}
      <OrvaButton tone="quiet" label={t('bonus.refresh')} onPress={reload} />
      <History />
    </>
  );
}
