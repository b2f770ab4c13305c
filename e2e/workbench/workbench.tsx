// The pages that the app carries and never opens: `?page=seller&as=owner&look=plain&language=ru`. Without a page it
// lists them. Built in place of the app's root (metro.config.js).
import { useEffect, useMemo, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import {
  WORKBENCH_PASSWORD,
  WORKBENCH_PEOPLE,
  type WorkbenchPerson,
} from '../../local_service/marketplace/ground/people';
import { api, setAccessToken, setSessionRecovery, uuidv4 } from '../../src/core_api/core_client';
import { CommerceRegionProvider } from '../../src/localisation/commerce_region';
import { LanguagePreferenceProvider, useLanguagePreference } from '../../src/localisation/language_preference';
import { normalizeLanguage } from '../../src/localisation/languages';
import { setEditionTexts } from '../../src/localisation/translate';
import { customerKelvo } from '../../src/marketplace/runtime/owner';
import { readCatalogue } from '../../src/marketplace/texts/catalogue';
import { onboardingTranslate } from '../../src/marketplace/ui_kit/copy/onboarding_copy';
import { appIdentity } from '../../src/platform/app_identity';
import { DialogHost } from '../../src/platform/dialogs';
import { splash } from '../../src/platform/splash';
import { TapGuard } from '../../src/platform/tap_guard';
import { AboveKeyboard } from '../../src/visual_kit/above_keyboard';
import { OrvaFontsBoundary } from '../../src/visual_kit/shop/fonts_boundary';
import { Look } from './look';
import type { WorkbenchPage } from './page';

type PageFiles = { keys(): string[]; (path: string): { pages: Record<string, WorkbenchPage> } };
type MetroRequire = { context(folder: string, deep: boolean, names: RegExp): PageFiles };

const files = (require as unknown as MetroRequire).context('./pages', false, /\.tsx$/);
const pages = new Map(files.keys().flatMap((path) => Object.entries(files(path).pages)));
const params = Object.fromEntries(new URLSearchParams(location.search));

setEditionTexts(readCatalogue);

async function signIn(person: WorkbenchPerson): Promise<string> {
  const { data } = await api.post<{ access_token: string }>('/auth/mobile/login', {
    installation_id: uuidv4(),
    app_package: appIdentity.applicationId(),
    phone: WORKBENCH_PEOPLE[person].phone,
    password: WORKBENCH_PASSWORD,
  });
  setAccessToken(data.access_token);
  setSessionRecovery(() => signIn(person));
  return data.access_token;
}

function OpenPage({ page }: { page: WorkbenchPage }) {
  const { language, ready, t: plain, setLanguagePreference } = useLanguagePreference();
  const wanted = normalizeLanguage(params.language ?? 'en');
  const [owner] = useState(customerKelvo);
  const [signedIn, setSignedIn] = useState<boolean | null>(null);
  const t = useMemo(() => onboardingTranslate(language, plain), [language, plain]);
  useEffect(() => {
    if (ready && language !== wanted) void setLanguagePreference(wanted);
  }, [ready, language, wanted, setLanguagePreference]);
  useEffect(() => {
    signIn((params.as as WorkbenchPerson | undefined) ?? page.people[0]).then(
      () => setSignedIn(true),
      () => setSignedIn(false),
    );
  }, [page]);
  if (signedIn === false) return <Text role="alert">The local service didn't let this person in.</Text>;
  if (!signedIn || !ready || language !== wanted) return null;
  return (
    <OrvaFontsBoundary language={language}>
      <AboveKeyboard>
        <Look page={page} language={language} plain={params.look === 'plain'}>
          <page.Host owner={owner} language={language} t={t} params={params} onBack={() => location.assign('/')} />
        </Look>
      </AboveKeyboard>
    </OrvaFontsBoundary>
  );
}

function open(query: Record<string, string> & { as: WorkbenchPerson }): void {
  const address = new URL(`/?${new URLSearchParams({ ...params, ...query })}`, location.href);
  // Another host name is another origin, so each person has a phone of their own.
  if (/^127\.0\.0\.1$|localhost$/.test(address.hostname)) address.hostname = `${query.as}.localhost`;
  location.assign(address);
}

function Contents() {
  return (
    <ScrollView contentContainerStyle={styles.list}>
      {[...pages].map(([page, { people }]) => (
        <View key={page}>
          <Text role="heading" style={styles.heading}>
            {page}
          </Text>
          {people.map((as) => (
            <View key={as} style={styles.row}>
              <Text role="link" style={styles.link} onPress={() => open({ page, as })}>
                {as}
              </Text>
              <Text role="link" style={styles.link} onPress={() => open({ page, as, look: 'plain' })}>
                {as}, plain look
              </Text>
            </View>
          ))}
        </View>
      ))}
    </ScrollView>
  );
}

export function App() {
  useEffect(() => splash.hide(), []);
  const page = pages.get(params.page ?? '');
  return (
    <TapGuard>
      <SafeAreaProvider style={styles.screen}>
        <CommerceRegionProvider>
          <LanguagePreferenceProvider>
            {page ? <OpenPage page={page} /> : <Contents />}
            <DialogHost />
          </LanguagePreferenceProvider>
        </CommerceRegionProvider>
      </SafeAreaProvider>
    </TapGuard>
  );
}

const styles = StyleSheet.create({
  screen: { backgroundColor: '#F6F6F6' },
  list: { padding: 16, gap: 12 },
  heading: { fontSize: 18, fontWeight: '700' },
  row: { flexDirection: 'row', justifyContent: 'space-between' },
  link: { paddingVertical: 12, color: '#0B57A4', fontSize: 16 },
});
