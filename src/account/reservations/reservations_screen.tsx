/*
 * Shows the passenger's reservations as a page and ties the list's reads to the screen's focus.
 * The list object is made once and holds the data; focus starts its reads, the loss of focus ends
 * them, and the page draws what its store holds. Which closed rows are expanded is kept here
 * instead. A tap on cancel goes back to the list, which asks before it acts.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../../localisation/language_preference';
import { replaceScreen } from '../../navigation/replace_screen';
import type { PassengerScreenProps } from '../../navigation/routes';
import { onFirstTap } from '../../platform/double_tap';
import { paper } from '../../post_ride/paper_styles';
import { trimmed } from '../../toolkit/lenient_values';
import { orvaAssets } from '../../visual_kit/assets';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaEmptyState } from '../../visual_kit/empty_state';
import { OrvaLoadingScreen, OrvaPage } from '../../visual_kit/page';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { createReservationList } from './reservation_list';
import { ReservationRow } from './reservation_row';

export function MyReservationsScreen(screen: PassengerScreenProps<'MyReservationsScreen'>) {
  const { t, language } = useLanguagePreference();
  // A blank or missing id becomes '', which brings up the notice about the missing session and
  // disables the way to a new ride.
  const passengerId = trimmed(screen.route.params?.passengerId);
  const countryCode = useMobileAppContext().context?.country_code ?? '';
  // The function itself is passed, so React calls it only to set up the state. Calling it here
  // would build a new store at each render and throw it away.
  const [list] = useState(createReservationList);
  // Kept by ride id, so a refreshed or reordered list keeps its open rows.
  const [expanded, setExpanded] = useState<Record<string, boolean>>({});
  const { reservations, failure, loading, cancellingId } = useStore(list.store);
  // useCallback is needed: a new function at each render would end and restart the focus, whose
  // load changes the store and so renders again. A change of passenger, country or t runs the
  // returned leave function first and then loads afresh.
  useFocusEffect(
    useCallback(() => list.gainFocus({ passengerId, countryCode, t }), [list, passengerId, countryCode, t]),
  );

  // Up at each gain of focus and each retry, but not for the silent refreshes, so the page does
  // not flicker every five seconds.
  if (loading) return <OrvaLoadingScreen text={t('reservations.loading')} />;
  // A failure is passed on only while no rides have been read, so a failed refresh leaves the rows
  // standing.
  return (
    <OrvaPage>
      <View style={styles.header}>
        <Text role="heading" maxFontSizeMultiplier={1.3} style={paper.heading}>
          {t('reservations.title')}
        </Text>
        <OrvaButton
          tone="quiet"
          label={`← ${t('home.requestRide')}`}
          accessibilityLabel={t('home.requestRide')}
          disabled={!passengerId}
          onPress={() => replaceScreen(screen, 'RequestRide', { passengerId })}
        />
      </View>
      {!passengerId && (
        <OrvaPanel>
          <Text style={orvaText.title}>{t('reservations.sessionMissingTitle')}</Text>
          <Text style={orvaText.detail}>{t('reservations.sessionMissingBody')}</Text>
        </OrvaPanel>
      )}
      <OrvaReadOutcome
        failure={reservations ? null : failure}
        title={t('reservations.unavailableTitle')}
        fallback={t('reservations.loadFailedMessage')}
        onRetry={list.reload}
        rows={reservations}
      >
        <OrvaEmptyState
          image={orvaAssets.emptyRides}
          title={t('reservations.emptyTitle')}
          body={t('reservations.emptyBody')}
        />
      </OrvaReadOutcome>
      {reservations?.map((ride) => {
        // The trimmed id serves as key, as index into expanded and for the comparison with
        // cancellingId, and the list trims ids the same way when it marks one cancelled. A ride
        // not yet in expanded counts as collapsed.
        const id = trimmed(ride.id);
        return (
          <ReservationRow
            key={id}
            ride={ride}
            expanded={expanded[id] === true}
            cancelling={cancellingId === id}
            onToggle={onFirstTap(() => setExpanded({ ...expanded, [id]: !expanded[id] }))}
            onCancel={() => list.askToCancel(id, { t, language })}
          />
        );
      })}
    </OrvaPage>
  );
}

/**
 * Wrapping lets the button drop below the title when large type leaves no room beside it.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
});
