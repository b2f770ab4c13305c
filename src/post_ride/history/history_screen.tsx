/*
 * Lists a passenger's rides under a header with their count, a refresh button and the outcome of
 * the read. readHistory settles whose rides are meant and returns that id with them, so that each
 * card checks ownership against the id really used. The effect, the refresh button and the retry
 * all go through the one load from useServerRead.
 */
import { useCallback, useEffect } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import type { Ride } from '../../core_api/endpoints/ride';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { usersAPI } from '../../core_api/endpoints/users_api';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { trimmed } from '../../toolkit/lenient_values';
import { useServerRead } from '../../toolkit/screen/use_server_read';
import { orvaAssets } from '../../visual_kit/assets';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaEmptyState } from '../../visual_kit/empty_state';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaLoadingScreen, OrvaScreen, orvaPageContent } from '../../visual_kit/page';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { paper } from '../paper_styles';
import { shortId } from '../ride_words';
import { HistoryCard } from './history_card';

/**
 * Both fields come from one read, so rides are not paired with the owner of another read.
 */
type History = { ownerId: string; rides: Ride[] };

/** Without a passenger's id it reads the rides of whoever is signed in. */
async function readHistory(passengerId: string): Promise<History> {
  // An empty id falls through to the profile call, which has to finish first because the rides are
  // asked for by its id. If either call fails, the whole read fails.
  const ownerId = passengerId || trimmed((await usersAPI.getMe()).id);
  return { ownerId, rides: await ridesAPI.getPassengerRides(ownerId) };
}

export function PassengerHistoryScreen({ route, navigation }: PassengerScreenProps<'PassengerHistoryScreen'>) {
  const { t } = useLanguagePreference();
  const passengerId = trimmed(route.params?.passengerId);
  // The function stays the same until passengerId changes, so a render alone gives the hook no new
  // read.
  const read = useCallback(() => readHistory(passengerId), [passengerId]);
  const { value: history, loading, failure, load } = useServerRead(read);
  // void makes the effect return undefined; React would take a returned value for a cleanup
  // function.
  useEffect(() => void load(), [load]);
  // Kept stable for the memo of HistoryCard.
  const open = useCallback((rideId: string) => navigation.navigate('PassengerReceiptScreen', { rideId }), [navigation]);
  // This return stands after the hooks, since React needs the same hooks in the same order on each
  // render.
  if (loading) return <OrvaLoadingScreen text={t('rides.loading')} />;

  // The count shows a dash until there is a value, but 0 for an empty list, because ?? replaces
  // only null and undefined.
  const top = (
    <View style={styles.top}>
      <OrvaHeader
        title={t('rides.title')}
        subtitle={
          passengerId ? fillText(t('rides.passengerWithId'), { id: shortId(passengerId) }) : t('rides.subtitle')
        }
        onClose={navigation.goBack}
      />
      <OrvaPanel style={paper.line}>
        <View style={paper.grow}>
          <Text style={orvaText.label}>{t('rides.totalRides')}</Text>
          <Text style={paper.heading}>{history?.rides.length ?? '-'}</Text>
        </View>
        <OrvaButton tone="quiet" label={t('rides.refresh')} onPress={load} />
      </OrvaPanel>
      <OrvaReadOutcome failure={failure} onRetry={load} rows={history?.rides}>
        <OrvaEmptyState image={orvaAssets.emptyRides} title={t('rides.emptyTitle')} body={t('rides.emptyBody')} />
      </OrvaReadOutcome>
    </View>
  );
  // The index in the key keeps two rows apart even if their ride ids are equal or missing.
  return (
    <OrvaScreen>
      <FlatList
        keyboardShouldPersistTaps="handled"
        testID="ride-history"
        data={history?.rides}
        keyExtractor={(ride, index) => `${index} ${ride.id}`}
        renderItem={({ item }) => (
          <View style={styles.item}>
            <HistoryCard ride={item} passengerId={history?.ownerId ?? ''} onOpen={open} />
          </View>
        )}
        ListHeaderComponent={top}
        contentContainerStyle={[orvaPageContent, styles.list]}
        initialNumToRender={4}
        maxToRenderPerBatch={4}
        windowSize={7}
      />
    </OrvaScreen>
  );
}

/**
 * The later style wins, so the gap of 0 overrides one from orvaPageContent, and the 12 between
 * cards is padding that counts in each row's height.
 */
const styles = StyleSheet.create({
  top: { gap: 12 },
  // The list reckons the room of the cards that it leaves out from their heights, and knows nothing of a gap.
  list: { gap: 0 },
  item: { paddingTop: 12 },
});
