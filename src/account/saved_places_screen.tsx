/*
 * Lists the passenger's saved places and lets each one be deleted. The list is read once, when the
 * screen mounts; after that the state is replaced by what a successful deletion resolves with, so
 * no second read is needed. The text helpers supply title and subtitle, and a failed deletion is
 * reported in the toast.
 */
import { useEffect, useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../localisation/language_preference';
import type { PassengerScreenProps } from '../navigation/routes';
import { deleteSavedPlace, getSavedPlaces } from '../ride_request/places/saved_places';
import type { SavedPlace } from '../ride_request/records';
import { orvaAssets } from '../visual_kit/assets';
import { OrvaButton } from '../visual_kit/button';
import { OrvaEmptyState } from '../visual_kit/empty_state';
import { OrvaHeader } from '../visual_kit/header';
import { OrvaLoading, OrvaScreen, orvaPageContent } from '../visual_kit/page';
import { OrvaGlyph, OrvaPanel } from '../visual_kit/rows';
import { orvaText } from '../visual_kit/text_styles';
import { labelFor, subtitleFor } from './saved_place_texts';
import { useToast } from './toast';

/**
 * Each kind other than home and work gets the last glyph, the same split that labelFor makes for
 * the title.
 */
const glyphOf = ({ kind }: SavedPlace) => (kind === 'home' ? '⌂' : kind === 'work' ? '▣' : '↺');

export function PassengerSavedPlacesScreen({ navigation }: PassengerScreenProps<'PassengerSavedPlacesScreen'>) {
  const { t } = useLanguagePreference();
  const toast = useToast();
  // Null until the first read resolves. FlatList shows its empty component for null as for an
  // empty array, and that component uses the difference to pick the loading text or the empty
  // state.
  const [places, setPlaces] = useState<SavedPlace[] | null>(null);
  // An effect may return only a cleanup function or nothing, so void drops the promise.
  useEffect(() => void getSavedPlaces().then(setPlaces), []);

  // Nothing is removed ahead of the answer: when the deletion rejects, the row stays and can be
  // pressed again.
  const remove = ({ id }: SavedPlace) => deleteSavedPlace(id).then(setPlaces, () => toast.show(t('settings.tryAgain')));

  return (
    <OrvaScreen>
      <FlatList
        keyboardShouldPersistTaps="handled"
        data={places}
        keyExtractor={({ id }) => id}
        contentContainerStyle={orvaPageContent}
        ListHeaderComponent={
          <OrvaHeader title={t('savedPlaces.title')} subtitle={t('savedPlaces.subtitle')} onClose={navigation.goBack} />
        }
        ListEmptyComponent={
          places ? (
            <OrvaEmptyState
              image={orvaAssets.emptySavedPlaces}
              title={t('savedPlaces.emptyTitle')}
              body={t('savedPlaces.emptyBody')}
            />
          ) : (
            <OrvaLoading text={t('savedPlaces.loading')} />
          )
        }
        renderItem={({ item: place }) => (
          <OrvaPanel style={styles.card}>
            <OrvaGlyph glyph={glyphOf(place)} />
            <View style={styles.texts}>
              <Text style={orvaText.title}>{labelFor(place, t)}</Text>
              <Text style={orvaText.detail}>{subtitleFor(place, t)}</Text>
            </View>
            <OrvaButton
              tone="danger"
              label={t('savedPlaces.delete')}
              accessibilityLabel={`${t('savedPlaces.delete')} ${labelFor(place, t)}`}
              onPress={() => remove(place)}
              style={styles.delete}
            />
          </OrvaPanel>
        )}
      />
      {toast.bar}
    </OrvaScreen>
  );
}

/**
 * The texts take the width that glyph and button leave, and the button's maxWidth keeps a long
 * translation from crowding them out.
 */
const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 14 },
  texts: { flex: 1, gap: 2 },
  delete: { minHeight: 44, maxWidth: '40%', paddingHorizontal: 10 },
});
