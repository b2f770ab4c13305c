/*
 * Draws the passenger's menu: the pilot card, the profile card, a verification prompt when there
 * is one, the figures and the list of entries. Gaining focus starts three independent reads, for
 * the profile summary, the inbox and the bonus balance. The functions from menu_rules turn the
 * summary into the prompt, the figures and the entries, while the screen itself owns the reads and
 * the navigation. The prompt, the wallet action of the figures and the entries all go through
 * open, which decides whether a route can be entered yet.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { PilotCard } from '../../active_ride/view/pilot/pilot_card';
import { refreshInbox, useInboxUnreadStore } from '../../communication/inbox/inbox_unread_store';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { useServerRead } from '../../toolkit/screen/use_server_read';
import { OrvaSignButton } from '../../visual_kit/button';
import { OrvaPage } from '../../visual_kit/page';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { OrvaRow } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { useToast } from '../toast';
import { readBonusBalance } from '../wallet/bonus_reads';
import { Figures } from './figures';
import { type MenuRoute, menuEntries, menuFigures, routesOfPassenger, verificationPrompt } from './menu_rules';
import { ProfileCard } from './profile_card';

/**
 * Looks for the route among the keys of routesOfPassenger. As a type guard it also narrows the
 * route, so in open one branch may navigate without params while the other has to pass a
 * passengerId.
 */
const needsPassenger = (route: MenuRoute): route is keyof typeof routesOfPassenger => route in routesOfPassenger;

export function MenuScreen({ navigation }: PassengerScreenProps<'Menu'>) {
  const { t } = useLanguagePreference();
  // Only this read drives the loading texts and the failure notice. The bonus balance below is
  // taken for its value alone, so a failure there raises no notice on this screen.
  const { value: summary, loading, failure, load: loadSummary } = useServerRead(ridesAPI.getPassengerProfileSummary);
  const { value: bonusBalance, load: loadBonusBalance } = useServerRead(readBonusBalance);
  const hasUnread = useInboxUnreadStore(({ totalUnread }) => totalUnread > 0);
  const toast = useToast();

  useFocusEffect(
    useCallback(() => {
      // None of these is awaited, so a slow one does not hold up the others. The effect depends on
      // the identity of the two load functions: if one changed on each render, the reads would
      // start again and again while the screen has focus.
      void loadSummary();
      void refreshInbox();
      void loadBonusBalance();
    }, [loadSummary, loadBonusBalance]),
  );

  function open(route: MenuRoute): void {
    if (route === 'PassengerInboxScreen') void refreshInbox();
    // A route that needs the passenger opens only once the summary has brought a passenger_id.
    // Until then the tap ends in a toast, and it starts a new summary read unless one is already
    // running.
    if (!needsPassenger(route)) navigation.navigate(route);
    else if (summary?.passenger_id) navigation.navigate(route, { passengerId: summary.passenger_id });
    else {
      // It says that it is loading.
      if (!loading) void loadSummary();
      toast.showComingSoon(routesOfPassenger[route]);
    }
  }

  const prompt = verificationPrompt(summary);
  // A text key, not a finished text. Both menuFigures and menuEntries receive it together with t,
  // and it separates a summary still on its way from one that is not being loaded.
  const unread = loading ? 'menu.loading' : 'menu.noData';
  return (
    <OrvaPage overlay={toast.bar}>
      <View style={styles.top}>
        <View style={styles.pilot}>
          <PilotCard navigation={navigation} />
        </View>
        <OrvaSignButton sign="×" label={t('home.close')} onPress={navigation.goBack} />
      </View>
      <ProfileCard summary={summary} loading={loading} />
      {prompt && (
        <OrvaRow
          glyph={prompt.icon}
          tone={prompt.tone}
          title={t(prompt.title)}
          subtitle={t(prompt.body)}
          onPress={() => open('PassengerVerificationScreen')}
        >
          {prompt.action && <Text style={orvaText.accent}>{t(prompt.action)}</Text>}
        </OrvaRow>
      )}
      <OrvaReadOutcome
        failure={failure}
        title={t('menu.profileUnavailable')}
        fallback={t('menu.profileUnavailable')}
        onRetry={loadSummary}
      />
      <Figures figures={menuFigures(summary, bonusBalance, t, unread)} onOpenWallet={() => open('WalletScreen')} />
      <View style={styles.heading}>
        <Text role="heading" style={orvaText.section}>
          {t('menu.account')}
        </Text>
        <Pressable role="button" disabled={loading} onPress={loadSummary} style={styles.link}>
          <Text style={loading ? orvaText.detail : orvaText.accent}>
            {t(loading ? 'menu.loading' : 'menu.refresh')}
          </Text>
        </Pressable>
      </View>
      {menuEntries(summary, unread, t).map(({ route, icon, title, subtitle }) => (
        <OrvaRow
          key={route}
          glyph={icon}
          title={title}
          subtitle={subtitle}
          emphasised={route === 'PassengerInboxScreen' && hasUnread}
          onPress={() => open(route)}
        />
      ))}
    </OrvaPage>
  );
}

const styles = StyleSheet.create({
  // Beside the close control, the pilot card's spinner comes and goes without moving the entries.
  top: { flexDirection: 'row', gap: 12 },
  pilot: { flex: 1, justifyContent: 'center', gap: 12 },
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between' },
  link: { minHeight: 44, minWidth: 44, justifyContent: 'center', paddingHorizontal: 4 },
});
