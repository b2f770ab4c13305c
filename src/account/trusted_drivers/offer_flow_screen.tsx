/*
 * Shows a passenger the trusted drivers for one ride and lets them ask one, schedule with one,
 * skip them or cancel the ride. The object from createOfferFlow holds the state and does the work,
 * while FlowOfRide creates it, starts it on mount, draws from its store and supplies the exits
 * that navigate away. The waiting view and the list of drivers take turns on the same state, and
 * both hand presses back to the flow.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../../localisation/language_preference';
import { replaceScreen } from '../../navigation/replace_screen';
import type { PassengerScreenProps } from '../../navigation/routes';
import { paper } from '../../post_ride/paper_styles';
import { resolvePassengerDistanceUnit } from '../../ride_request/distance_units';
import { trimmed } from '../../toolkit/lenient_values';
import { useUnseen } from '../../toolkit/screen/just_changed';
import { OrvaBackgroundLayer } from '../../visual_kit/background_layer';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaErrorCard } from '../../visual_kit/error_card';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaLoading, orvaPageContent } from '../../visual_kit/page';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { createOfferFlow, type OfferFlow, type OfferFlowState, SKIP } from './offer_flow';
import { isOfferPending, secondsLeft } from './offer_records';
import { TrustedDriverOptionCard } from './option_card';
import { BRAND, NoticeCard } from './trusted_parts';

type Props = PassengerScreenProps<'TrustedDriverFlowScreen'>;
type PartProps = { flow: OfferFlow; state: OfferFlowState };

/**
 * Keyed by the ride, so a route that changes to another preRideId mounts a new FlowOfRide with a
 * flow of its own. Without the key the first ride's flow would stay, because a state initialiser
 * runs only on mount.
 */
export const TrustedDriverFlowScreen = (props: Props) => <FlowOfRide key={props.route.params?.preRideId} {...props} />;

function FlowOfRide(screen: Props) {
  const { route, navigation } = screen;
  const { t, language } = useLanguagePreference();
  const { bottom } = useSafeAreaInsets();
  const passengerId = trimmed(route.params?.passengerId);
  const [flow] = useState(() =>
    createOfferFlow(route.params ?? {}, {
      // A reset leaves one route in the stack, so going back can't return to this screen.
      toActiveRide: (rideId) => navigation.reset({ index: 0, routes: [{ name: 'ActiveRide', params: { rideId } }] }),
      // An empty passengerId is left out, and Home then gets no params at all.
      toHome: () =>
        navigation.reset({ index: 0, routes: [{ name: 'Home', params: passengerId ? { passengerId } : undefined }] }),
      toReservation: (params) => replaceScreen(screen, 'RequestRide', params),
    }),
  );
  // start returns the function that closes the flow, and the effect passes it to React as its
  // cleanup. Dropping the return value would leave the flow running after the screen is gone.
  useEffect(() => flow.start(), [flow]);
  const state = useStore(flow.store);
  const { errorKey } = state;
  // Once the ride has been read, the way on stands where "Cancel ride" was.
  const unseen = useUnseen(String(state.bindings !== null));
  const page = useRef<ScrollView>(null);
  // The reason stands above all drivers, out of sight of whoever pressed a button further down.
  useEffect(() => {
    // Runs when errorKey changes. Clearing an error leaves the page where it is, and the same key
    // set twice without being cleared in between scrolls only once.
    if (errorKey) page.current?.scrollTo({ y: 0 });
  }, [errorKey]);

  // Leaves isLocked as it is: the notice stays until the flow's own state changes.
  function verify(): void {
    flow.noteVerifyPressed();
    navigation.navigate('PassengerProfileDetailsScreen');
  }

  // Waiting and Options are different component types, so React unmounts one and mounts the other
  // when an offer becomes pending or stops being so, and hook state inside them starts anew. A
  // lock hides both.
  const Choice = isOfferPending(state.offer) ? Waiting : Options;
  // The foot has three forms. With bindings, skipping works; without them, but with no error or
  // lock yet, the same button stands there disabled; without them and failed or locked, cancelling
  // takes its place. Both buttons show busy under the SKIP key.
  return (
    <View style={styles.screen}>
      <OrvaBackgroundLayer />
      <View style={styles.backdrop} />
      <View style={[styles.sheet, { paddingBottom: bottom }]}>
        <ScrollView keyboardShouldPersistTaps="handled" ref={page} contentContainerStyle={orvaPageContent}>
          <OrvaHeader
            eyebrow={BRAND}
            title={t('trusted_driver.title')}
            subtitle={t('trusted_driver.driver_confirmation_note')}
          >
            <MaterialIcons aria-hidden name="verified-user" size={32} color={orvaTheme.accent} />
          </OrvaHeader>
          {state.isLocked ? (
            <NoticeCard icon="lock" title={t('trusted_driver.locked_verification')}>
              <OrvaButton label={t('trusted_driver.verify_cta')} onPress={verify} />
            </NoticeCard>
          ) : (
            <Choice flow={flow} state={state} />
          )}
        </ScrollView>
        <View style={[orvaPageContent, styles.foot]}>
          {state.bindings || !(state.isLocked || errorKey) ? (
            <OrvaButton
              tone="quiet"
              label={t('trusted_driver.skip_cta')}
              busy={state.busyKey === SKIP}
              disabled={!state.bindings}
              onPress={() => flow.checkPickup({ t, language }, flow.skip)}
              style={unseen}
            />
          ) : (
            <OrvaButton
              tone="danger"
              label={t('activeRide.cancelRide')}
              busy={state.busyKey === SKIP}
              onPress={() => flow.askToCancel({ t, language })}
            />
          )}
        </View>
      </View>
    </View>
  );
}

/**
 * Draws nothing while errorKey is null. load is handed over by itself, so it can't rely on being
 * called as a method of flow.
 */
function Failure({ flow, state: { errorKey } }: PartProps) {
  const { t } = useLanguagePreference();
  return errorKey && <OrvaErrorCard text={t(errorKey)} hint={t('trusted_driver.tap_retry')} onPress={flow.load} />;
}

function Waiting({ flow, state }: PartProps) {
  const { t } = useLanguagePreference();
  // Null means that no expiry could be read and hides the countdown, whereas 0 is still shown,
  // hence the comparison with null below. The figure moves only as state.now is renewed.
  const seconds = secondsLeft(state.offer, state.now);
  return (
    <>
      <OrvaPanel style={styles.waiting}>
        <ActivityIndicator aria-hidden size="large" color={orvaTheme.accent} />
        <Text accessibilityLiveRegion="polite" style={[orvaText.section, paper.centred]}>
          {t('trusted_driver.offer_waiting')}
        </Text>
        <Text style={[orvaText.detail, paper.centred]}>{t('trusted_driver.offer_waiting_note')}</Text>
        {seconds !== null && (
          <Text style={[paper.amount, paper.centred]}>{`${seconds} ${t('trusted_driver.seconds_short')}`}</Text>
        )}
      </OrvaPanel>
      <Failure flow={flow} state={state} />
    </>
  );
}

function Options({ flow, state }: PartProps) {
  const { t, language } = useLanguagePreference();
  const distanceUnit = resolvePassengerDistanceUnit({ mobileContext: useMobileAppContext().context });
  // The generation comes from the same state as the drivers on show and travels with the press. A
  // passenger who takes time over the pickup question thus sends the generation they chose from,
  // even if newer options have arrived meanwhile.
  const { options, optionsGeneration, optionsLoading, busyKey, errorKey, notAccepted } = state;
  // What is told above the drivers moves them, and the next one's button comes where the last one's was.
  const standing = options.map(({ relationship_id, availability }) => [relationship_id, availability]);
  // Availability counts as well as order, since it helps to decide which button a card has. As one
  // string, equal content from a new load compares equal, which a new array would not.
  const unseen = useUnseen(JSON.stringify([errorKey, notAccepted, standing]));
  // While an error shows, neither the notice of a refusal nor the one for an empty list is added,
  // so a failed load doesn't read as having no drivers. Drivers already held stay listed during a
  // reload, because the loading text needs an empty list.
  return (
    <>
      <Failure flow={flow} state={state} />
      {notAccepted && !errorKey && (
        <Text accessibilityLiveRegion="polite" style={paper.warning}>
          {t('trusted_driver.offer_not_accepted')}
        </Text>
      )}
      {options.length === 0 &&
        !errorKey &&
        (optionsLoading ? (
          <OrvaLoading text={t('trusted_driver.loading_options')} />
        ) : (
          <NoticeCard
            icon="person-search"
            title={t('trusted_driver.no_options')}
            note={t('trusted_driver.no_options_note')}
          />
        ))}
      {options.map((option) => (
        <TrustedDriverOptionCard
          key={option.relationship_id}
          option={option}
          distanceUnit={distanceUnit}
          busy={busyKey === option.relationship_id}
          unseen={unseen}
          onSelect={() => flow.checkPickup({ t, language }, () => flow.send(option, optionsGeneration))}
          onSchedule={() => flow.schedule(option, t)}
        />
      ))}
    </>
  );
}

/**
 * The sheet is pushed to the bottom and leaves a strip of backdrop above it: on a screen 800 high
 * it takes 752 and leaves 48.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'flex-end', backgroundColor: orvaTheme.canvas },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.45)' },
  sheet: {
    height: '94%',
    overflow: 'hidden',
    borderTopLeftRadius: orvaTheme.radius.xl,
    borderTopRightRadius: orvaTheme.radius.xl,
    backgroundColor: orvaTheme.canvasElevated,
  },
  foot: { paddingTop: 10, paddingBottom: 12, borderTopWidth: 1, borderColor: orvaTheme.border },
  waiting: { padding: 24, gap: 12 },
});
