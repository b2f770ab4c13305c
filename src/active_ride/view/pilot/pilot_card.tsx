/*
 * Loads the signed-in passenger's pilot memberships and shows a card for each, with a spinner
 * while loading and a retry card after a failure. Every load carries the sign-in generation it was
 * started under, and nothing is drawn, stored or opened once that generation is no longer the
 * current one. The effect starts a read on focus or on a retry, and rendering depends only on the
 * stored load. The reply is checked and turned into plain texts before it gets that far.
 */
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { z } from 'zod';
import { api, getSignInGeneration, subscribeSignInGeneration } from '../../../core_api/core_client';
import { knownText } from '../../../localisation/known_text';
import { useLanguagePreference, useTextsIn } from '../../../localisation/language_preference';
import { trimmed } from '../../../toolkit/lenient_values';
import { orvaTheme } from '../../../visual_kit/theme';
import { pilotStyles } from './pilot_styles';

/**
 * Accepts any value, even a missing one, and turns it into trimmed text. A count that arrives as
 * the number 0 is therefore shown as "0" and doesn't make the whole reply fail.
 */
const text = z.unknown().optional().transform(trimmed);
/**
 * The limit and the model version are kept as they arrive, because the card tests them for null
 * and for the number 2, which text would no longer match.
 */
const membership = z.object({
  id: text,
  program_name: text,
  status: text,
  funded_ride_limit: z.unknown().optional(),
  model_version: z.unknown().optional(),
  used_rides: text,
  available_rides: text,
  thread_id: text,
});
/**
 * A null or missing list is accepted and later read as empty, so a passenger without memberships
 * sees no error.
 */
const reply = z.object({ memberships: z.array(membership).nullish() });

type Membership = z.infer<typeof membership>;
/**
 * The generation says whose result this is. Result and generation are set together, so one can't
 * be taken for the other sign-in's.
 */
type Load = { generation: number; result: 'loading' | 'failed' | Membership[] };
type Navigation = { navigate(route: 'PassengerInboxThreadScreen', params: { threadId: string }): void };

/**
 * A failed request and a reply of the wrong shape both reject, and the card shows the same retry
 * for either.
 */
const readMemberships = async () => reply.parse((await api.get<unknown>('/pilot/me')).data).memberships ?? [];

/** The passenger's places in pilot programmes, read afresh whenever the screen comes into focus. */
export function PilotCard({ navigation }: { navigation: Navigation }) {
  const { t } = useLanguagePreference();
  const isFocused = useIsFocused();
  const signIn = useSyncExternalStore(subscribeSignInGeneration, getSignInGeneration);
  const [load, setLoad] = useState<Load>({ generation: -1, result: 'loading' });
  // Its value isn't shown anywhere; raising it restarts the effect below.
  const [pilotReloadCount, setPilotReloadCount] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a raised count is what asks for another read.
  useEffect(() => {
    if (!isFocused) return;
    // Taken before the request goes out, so that the reply can be matched against the sign-in that
    // asked for it.
    const generation = getSignInGeneration();
    let isWanted = true;
    setLoad({ generation, result: 'loading' });
    // The catch stands before the then, so a failure becomes an ordinary result and passes the
    // same check as a success.
    void readMemberships()
      .catch(() => 'failed' as const)
      .then((result) => {
        // There are two reasons to drop a reply: the effect was cleaned up, by a blur, a retry or
        // an unmount, or somebody else has signed in meanwhile.
        if (isWanted && generation === getSignInGeneration()) setLoad({ generation, result });
      });
    return () => {
      isWanted = false;
    };
  }, [isFocused, pilotReloadCount]);

  const { generation, result } = load;
  // Compares while rendering, so a changed sign-in hides the old memberships in that very render.
  // The effect doesn't depend on the sign-in and would come too late, if at all.
  if (generation !== signIn) return null;
  if (result === 'loading') return <ActivityIndicator color={orvaTheme.accent} aria-label={t('pilot.participation')} />;
  if (result === 'failed') {
    return (
      <Pressable
        role="button"
        onPress={() => setPilotReloadCount((count) => count + 1)}
        style={({ pressed }) => [pilotStyles.card, pressed && pilotStyles.pressed]}
      >
        <Text style={pilotStyles.line}>{t('pilot.error')}</Text>
        <Text style={pilotStyles.link}>{t('pilot.retry')}</Text>
      </Pressable>
    );
  }
  const open = (threadId: string) => {
    // Checked again at the press, which may come after the sign-in has changed but before the list
    // has been redrawn.
    if (generation === getSignInGeneration()) navigation.navigate('PassengerInboxThreadScreen', { threadId });
  };
  return result.map((one) => <MembershipCard key={one.id} membership={one} onOpen={() => open(one.thread_id)} />);
}

/**
 * Shows one membership. The ride counts and the approval line appear if a funded limit is given,
 * even one of 0, or if the model version is 2; the version also chooses the wording of the
 * approval line. A status without a known text reads as a dash.
 */
function MembershipCard({ membership, onOpen }: { membership: Membership; onOpen: () => void }) {
  const t = useTextsIn(useLanguagePreference().language);
  const hasOwnLimits = membership.model_version === 2;
  return (
    <View style={pilotStyles.card}>
      <Text role="heading" style={pilotStyles.title}>
        {membership.program_name || t('pilot.title')}
      </Text>
      <Text
        style={pilotStyles.line}
      >{`${t('pilot.participation')}: ${knownText(t, `pilot.status.${membership.status}`) ?? '—'}`}</Text>
      {(membership.funded_ride_limit != null || hasOwnLimits) && (
        <>
          <Text style={pilotStyles.line}>{`${t('pilot.used')}: ${membership.used_rides}`}</Text>
          <Text style={pilotStyles.line}>{`${t('pilot.available')}: ${membership.available_rides}`}</Text>
          <Text style={pilotStyles.line}>{t(hasOwnLimits ? 'pilot.policyApproval' : 'pilot.approval')}</Text>
        </>
      )}
      <Pressable role="button" onPress={onOpen} style={({ pressed }) => [styles.open, pressed && pilotStyles.pressed]}>
        <Text style={pilotStyles.link}>{t('pilot.conversation')}</Text>
      </Pressable>
    </View>
  );
}

/**
 * The link gets a touch area 44 high, and the negative margin takes part of that height back from
 * the card's lower padding.
 */
const styles = StyleSheet.create({ open: { minHeight: 44, marginBottom: -8, justifyContent: 'center' } });
