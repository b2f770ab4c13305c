import { useEffect, useState, useSyncExternalStore } from 'react';
import { Image, Pressable, StyleSheet, Text, View } from 'react-native';
import { z } from 'zod';
import { api, getAuthGeneration, subscribeAuthGeneration } from '../core_api/core_client';
import { readReply } from '../core_api/reply';
import { useLanguagePreference } from '../localisation/language_preference';
import { orvaTheme } from '../visual_kit/theme';

const avatarReply = z.object({
  data_uri: z
    .string()
    .max(700_000)
    .regex(/^data:image\/jpeg;base64,[A-Za-z0-9+/=]+$/),
});

const avatarIdOf = (uri: string) => /\/api\/passenger-avatars\/([0-9a-fA-F-]{36})$/.exec(uri)?.[1];

/** Only the id is taken from the address, so the bearer goes to the core API and nowhere else. */
async function fetchAvatar(id: string): Promise<string> {
  return readReply(avatarReply, (await api.get(`/passenger-avatars/${id}`)).data, 'invalid_avatar').data_uri;
}

/** `picture` is null after a failure. */
type Outcome = { request: string; picture: string | null };

/** An avatar that the core API guards, or any other picture straight from its address. */
export function PassengerAvatarImage({
  uri,
  size,
  radius = size / 2,
  action,
}: {
  uri: string;
  size: number;
  radius?: number;
  /** Makes the picture a button. */
  action?: { label: string; onPress: () => void };
}) {
  const { t } = useLanguagePreference();
  const generation = useSyncExternalStore(subscribeAuthGeneration, getAuthGeneration);
  const [retries, setRetries] = useState(0);
  const [held, setHeld] = useState<Outcome | null>(null);
  const id = avatarIdOf(uri);
  const request = `${generation} ${retries} ${uri}`;

  useEffect(() => {
    if (!id) return;
    let live = true;
    void fetchAvatar(id)
      .catch(() => null)
      .then((picture) => live && setHeld({ request, picture }));
    return () => {
      live = false;
    };
  }, [id, request]);

  const outcome = held?.request === request ? held : null;
  const shape = { width: size, height: size, borderRadius: radius };
  if (outcome && !outcome.picture) {
    return (
      <Pressable
        role="button"
        aria-label={t('menu.tapToRetry')}
        onPress={() => setRetries(retries + 1)}
        style={[styles.box, shape]}
      >
        <Text allowFontScaling={false} style={styles.retry}>
          ↻
        </Text>
      </Pressable>
    );
  }

  const source = id ? outcome?.picture : uri;
  const picture = (
    <View aria-hidden style={[styles.box, shape]}>
      {source ? <Image testID="passenger-avatar" source={{ uri: source }} style={shape} /> : null}
    </View>
  );
  return action ? (
    <Pressable role="button" aria-label={action.label} onPress={action.onPress}>
      {picture}
    </Pressable>
  ) : (
    picture
  );
}

/** Stands where a passenger has no photo. */
export function AvatarLetters({ letters, size }: { letters: string; size: number }) {
  return (
    <View aria-hidden style={[styles.box, styles.lettered, { width: size, height: size, borderRadius: size / 2 }]}>
      <Text allowFontScaling={false} style={styles.letters}>
        {letters}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', backgroundColor: orvaTheme.surfacePressed },
  retry: { color: orvaTheme.text, fontSize: 24 },
  lettered: { borderWidth: 1, borderColor: orvaTheme.borderStrong },
  letters: { color: orvaTheme.accent, fontSize: 22, fontWeight: '900' },
});
