/*
 * Draws the passenger's verification page from one screen object that the component makes for
 * itself. A load on focus is run against that object, the selector picks the four values that the
 * page is drawn from, and the avatar and form cards get the object itself beside the record. An
 * error or a notice stands above the cards, so the page scrolls to its top when either appears.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { type ScrollView, Text } from 'react-native';
import { failureText } from '../../localisation/failure_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { OrvaErrorCard } from '../../visual_kit/error_card';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaLoading, OrvaPage } from '../../visual_kit/page';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { useLoadOnFocus } from '../use_load_on_focus';
import { AvatarCard, CapabilitiesCard, FormCard, StatusCard } from './verification_cards';
import { createVerification, loadVerification } from './verification_flows';

export function PassengerVerificationScreen({ navigation }: PassengerScreenProps<'PassengerVerificationScreen'>) {
  const { t, language } = useLanguagePreference();
  // The function is handed over uncalled, so React runs it for the first render and keeps its
  // result. Calling it here would build a new object on each render and drop it.
  const [screen] = useState(createVerification);
  const { record, loading, error, noticeKey } = useScreenValue(screen, (s) => ({
    record: s.record,
    loading: s.loading,
    error: s.error,
    noticeKey: s.noticeKey,
  }));
  // The callback stays the same function while the screen object does, so a rerender doesn't hand
  // the focus hook a new one.
  const load = useCallback(() => loadVerification(screen), [screen]);
  useLoadOnFocus(load);

  // The form's buttons stand a screen's height below the place where their outcome is told.
  const page = useRef<ScrollView>(null);
  // Runs when one of the two values changes. Clearing them changes them too, but then the
  // condition keeps the page where it is.
  useEffect(() => {
    if (error || noticeKey) page.current?.scrollTo({ y: 0 });
  }, [error, noticeKey]);

  // What a tap on the error does depends on the record: with one at hand it only puts the error
  // away, without one it loads again and the hint says so. The cards stay hidden during a load
  // even if a record is held.
  return (
    <OrvaPage scrollRef={page}>
      <OrvaHeader
        eyebrow={t('passengerVerification.eyebrow')}
        title={t('passengerVerification.title')}
        onBack={navigation.goBack}
      />
      {loading && <OrvaLoading />}
      {error && (
        <OrvaErrorCard
          text={failureText(error.cause, t(error.key), language)}
          hint={record ? undefined : t('menu.tapToRetry')}
          onPress={record ? () => screen.set({ error: null }) : load}
        />
      )}
      {noticeKey !== null && (
        <OrvaPanel accent>
          <Text role="alert" accessibilityLiveRegion="polite" style={orvaText.accent}>
            {t(noticeKey)}
          </Text>
        </OrvaPanel>
      )}
      {!loading && record && (
        <>
          <StatusCard record={record} />
          <AvatarCard record={record} screen={screen} />
          <FormCard record={record} screen={screen} />
          <CapabilitiesCard record={record} />
        </>
      )}
    </OrvaPage>
  );
}
