/*
 * Shows the passenger's trusted drivers for the current city and removes one after a confirmation.
 * The screen keeps one store, opens it on focus with the country and city of the app context, and
 * draws again as the store's state changes. Below the header it picks, in this order, the
 * first-load view, the locked notice, or the read outcome followed by the driver cards. A removal
 * travels from the card to a dialog and then to the store, which loads the list again before it
 * clears the removing mark.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import type { TrustedDriverRelationship } from '../../core_api/endpoints/trusted_driver_api';
import { formatDate, readMoment } from '../../localisation/dates';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { showAlert } from '../../platform/dialogs';
import { paper } from '../../post_ride/paper_styles';
import { trimmed } from '../../toolkit/lenient_values';
import { OrvaButton, OrvaSignButton } from '../../visual_kit/button';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaLoading, OrvaPage } from '../../visual_kit/page';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { createTrustedList, isLocked } from './trusted_list';
import { BRAND, DriverHead, type DriverStatus, NoticeCard } from './trusted_parts';

export function TrustedDriversScreen({ navigation }: PassengerScreenProps<'TrustedDriversScreen'>) {
  const { t } = useLanguagePreference();
  const { context } = useMobileAppContext();
  // The factory is handed over uncalled, so React keeps the first store for the life of the
  // screen. A store created directly in the body would be a new one on each render, with no list
  // and `loading` true.
  const [drivers] = useState(createTrustedList);
  const state = useStore(drivers.store);
  const { summary, list, loading, removingId, errorKey, error } = state;
  // Either may be undefined while there is no context. A place that comes out empty in `open`
  // makes the load end in an error after the summary is read, with no list asked for.
  const [country, city] = [context?.country_code, context?.city_id];
  // A new callback makes the focus effect run again, so `useCallback` ties it to the store and the
  // place. Without that, a load's own state changes would render, reopen and load without end.
  // What `open` returns is the cleanup: on blur or a change of city, the answer still on its way
  // is dropped.
  useFocusEffect(useCallback(() => drivers.open(country, city), [drivers, country, city]));

  function askToRemove(item: TrustedDriverRelationship): void {
    // The store ignores a second removal while one runs, so a dialog opened now could be confirmed
    // with no effect.
    if (removingId !== null) return;
    const question = fillText(t('trusted_driver.remove_confirm'), { driver: trimmed(item.profile?.display_name) });
    // The dialog holds on to the item as it was when asked about, so the request goes out with the
    // revision of that moment even if the list has since been read again.
    showAlert(t('trusted_driver.remove_title'), question, [
      { text: t('trusted_driver.cancel'), style: 'cancel' },
      { text: t('trusted_driver.rating.remove'), style: 'destructive', onPress: () => void drivers.remove(item) },
    ]);
  }

  function body() {
    // Only a load with nothing to show takes over the page. On a refresh the earlier list is still
    // held, so the cards stay in view; a retry after a failed first load comes back here.
    if (loading && !list) return <OrvaLoading text={t('trusted_driver.loading')} />;
    // Tested before errors and rows, so a locked passenger sees the way to verification rather
    // than a failure of the list.
    if (isLocked(state)) {
      return (
        <NoticeCard icon="lock" title={t('trusted_driver.locked_verification')} note={t('trusted_driver.locked_note')}>
          <OrvaButton
            label={t('trusted_driver.verify_cta')}
            onPress={() => navigation.navigate('PassengerVerificationScreen')}
          />
        </NoticeCard>
      );
    }
    // The cards are mapped outside `OrvaReadOutcome` because an error doesn't clear the list:
    // after a failed refresh or removal, the drivers already read stay below the message.
    return (
      <>
        <OrvaReadOutcome
          failure={errorKey && { error }}
          fallback={t(errorKey ?? 'trusted_driver.error.try_again')}
          hint={t('trusted_driver.tap_retry')}
          onRetry={drivers.load}
          rows={list?.items}
        >
          <NoticeCard
            icon="person-add-alt"
            title={t('trusted_driver.empty_title')}
            note={t('trusted_driver.empty_note')}
          />
        </OrvaReadOutcome>
        {list?.items?.map((item) => (
          <DriverCard key={item.id} item={item} removing={removingId === item.id} onRemove={() => askToRemove(item)} />
        ))}
        <Text style={[orvaText.detail, paper.centred]}>{t('trusted_driver.cabinet_privacy_note')}</Text>
      </>
    );
  }

  // The subtitle goes from the summary's city name to the context's and then to a general phrase;
  // `||` passes over an empty name as well as a missing one.
  return (
    <OrvaPage>
      <OrvaHeader
        eyebrow={BRAND}
        title={t('trusted_driver.title')}
        subtitle={trimmed(summary?.city_name || context?.city_name || t('trusted_driver.current_city'))}
        onBack={navigation.goBack}
        exitLabel={t('trusted_driver.close')}
      >
        <OrvaSignButton sign="↻" label={t('trusted_driver.refresh')} disabled={loading} onPress={drivers.load} />
      </OrvaHeader>
      {body()}
    </OrvaPage>
  );
}

/**
 * Keeps no state of its own. `removing` is true just for the row whose id the store holds; the
 * other rows can still be pressed, and `askToRemove` turns the press away.
 */
function DriverCard(props: { item: TrustedDriverRelationship; removing: boolean; onRemove: () => void }) {
  const { item, removing, onRemove } = props;
  const { t, language } = useLanguagePreference();
  const lastTrip = readMoment(item.last_confirmed_ride_at);
  // Only the exact word 'active' gets the success look. A status the app has no case for is shown
  // as temporarily unavailable.
  const status: DriverStatus =
    item.status === 'active'
      ? { icon: 'verified', color: orvaTheme.success, text: t('trusted_driver.relationship_active') }
      : { icon: 'info', color: orvaTheme.warning, text: t('trusted_driver.status.temporarily_unavailable') };
  // The label for screen readers includes the driver's name, since the visible word is the same on
  // each card.
  return (
    <OrvaPanel>
      <DriverHead profile={item.profile} vehicle={{ parts: ['make', 'model', 'year'], between: ' ' }} status={status} />
      <View style={[paper.line, styles.foot]}>
        <Text style={[orvaText.detail, styles.lastTrip]}>
          {`${t('trusted_driver.last_trip')}: ${lastTrip ? formatDate(lastTrip, language) : '—'}`}
        </Text>
        <Pressable
          role="button"
          aria-label={`${t('trusted_driver.rating.remove')} ${trimmed(item.profile?.display_name)}`}
          aria-busy={removing}
          disabled={removing}
          onPress={onRemove}
          style={({ pressed }) => [styles.remove, pressed && paper.pressed]}
        >
          {removing ? (
            <ActivityIndicator aria-hidden color={orvaTheme.danger} />
          ) : (
            <MaterialIcons aria-hidden name="delete-outline" size={20} color={orvaTheme.danger} />
          )}
          <Text style={paper.failure}>{t('trusted_driver.rating.remove')}</Text>
        </Pressable>
      </View>
    </OrvaPanel>
  );
}

/**
 * Wrapping is decided by the 150 basis of `lastTrip`, not by the length of its text. Once 150 and
 * the button no longer fit side by side, the button takes a line of its own, and `flex-end` holds
 * it to the far side.
 */
const styles = StyleSheet.create({
  // Large text moves the button under the date.
  foot: { flexWrap: 'wrap', justifyContent: 'flex-end', rowGap: 0 },
  lastTrip: { flexGrow: 1, flexShrink: 1, flexBasis: 150 },
  remove: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 4, paddingLeft: 8 },
});
