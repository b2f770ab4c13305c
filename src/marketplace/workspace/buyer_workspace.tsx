import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useMemo, useState, useSyncExternalStore } from 'react';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { useCommerceBrowsingCountry } from '../../localisation/commerce_region';
import { useLanguagePreference } from '../../localisation/language_preference';
import { SUPPORTED_APP_LANGUAGES } from '../../localisation/languages';
import type { PassengerScreenProps } from '../../navigation/routes';
import { syncProfileLanguage } from '../../sign_in/registration';
import { StartupUpdatePrompt } from '../../startup_update/startup_update';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { LanguagePicker } from '../../visual_kit/entry/language_picker';
import { BuyerAddressMapPicker } from '../discovery/map/address_map_picker';
import { registrationLocationBinding } from '../discovery/map/registration_location';
import { OnboardingWorkspace } from '../onboarding/onboarding_workspace';
import type { ProfileSection } from '../onboarding/page/onboarding_state';
import { customerKelvo, type KelvoOwner } from '../runtime/owner';
import { onboardingTranslate } from '../ui_kit/copy/onboarding_copy';
import { useLeavingForeground } from '../ui_kit/frame/leaving_foreground';
import { ShoppingFooter } from './chrome/shopping_footer';
import { CommerceWorkspace } from './commerce_workspace';
import { BuyerInformationWindow } from './information_window';
import { isBusy } from './store/buyer_state';
import { createWorkspace } from './store/create_workspace';
import { showSettled } from './store/settled_write';
import { openFooterItem } from './store/tabs';
import { WorkspaceContext } from './workspace_context';

/** It keeps the store, and so the buyer's place, while the profile or another screen is open. */
function Shell({ owner, initialProfile }: { owner: KelvoOwner; initialProfile: boolean }) {
  const navigation = useNavigation<PassengerScreenProps<'Home'>['navigation']>();
  const focused = useIsFocused();
  const { language, t: plain, setLanguagePreference } = useLanguagePreference();
  const appContext = useMobileAppContext();
  const [workspace] = useState(() => createWorkspace(owner));
  const [profileOpen, setProfileOpen] = useState<boolean | ProfileSection>(initialProfile);
  const [infoVisible, setInfoVisible] = useState(false);
  const country = useScreenValue(workspace, (state) => state.country_code);
  const hasPlace = useScreenValue(workspace, (state) => state.restored);
  const isIdleHome = useScreenValue(
    workspace,
    (state) =>
      state.session.active &&
      state.browsingReady &&
      state.tab === 'markets' &&
      !state.choosingCity &&
      !isBusy(state) &&
      !state.pending,
  );
  useCommerceBrowsingCountry(country || null, 'buyer');
  useLeavingForeground(() => setInfoVisible(false));

  const surroundings = useMemo(
    () => ({
      workspace,
      language,
      t: onboardingTranslate(language, plain),
      languageControl: (
        <LanguagePicker
          iconOnly
          language={language}
          languages={SUPPORTED_APP_LANGUAGES}
          onChange={(choice) => setLanguagePreference(choice).then(syncProfileLanguage)}
        />
      ),
      shoppingLocation: registrationLocationBinding(appContext)?.location,
      openBuyerProfile(section?: ProfileSection) {
        // What stands there against a press may be put right in the profile.
        workspace.set({ failure: null });
        setProfileOpen(section ?? true);
      },
      openAbout: () => setInfoVisible(true),
    }),
    [workspace, language, plain, setLanguagePreference, appContext],
  );

  function dismissInfo(): void {
    setInfoVisible(false);
    owner.runtime.saveBuyerBrowsing({ infoSeen: true }).catch(() => undefined);
  }

  function leaveProfile(item?: Parameters<typeof openFooterItem>[1]): void {
    if (item) openFooterItem(workspace, item);
    workspace.set({ choosingCity: workspace.get().city_id === null, changingCity: false });
    setProfileOpen(false);
  }

  if (!focused) return null;
  if (profileOpen) {
    return (
      <OnboardingWorkspace
        owner={owner}
        context="BUYER"
        wantedSection={profileOpen === true ? null : profileOpen}
        language={language}
        t={surroundings.t}
        AddressMapPicker={BuyerAddressMapPicker}
        buyerLocation={surroundings.shoppingLocation}
        languageControl={surroundings.languageControl}
        buyerNavigationFooter={
          <ShoppingFooter
            language={language}
            active="profile"
            onHome={() => leaveProfile('home')}
            {...(hasPlace && {
              onPlaces: () => leaveProfile('places'),
              onBasket: () => leaveProfile('basket'),
              onOrders: () => leaveProfile('orders'),
            })}
            onProfile={() => surroundings.openBuyerProfile()}
          />
        }
        onSettled={(write) => showSettled(workspace, { ...write, isAwaited: false })}
        accessLabel={plain('settings.title')}
        onAccess={() => navigation.navigate('Settings')}
        onBack={() => leaveProfile()}
      />
    );
  }
  return (
    <WorkspaceContext value={surroundings}>
      {/* biome-ignore lint/a11y/useValidAriaRole: the app's role, not the element's. */}
      <StartupUpdatePrompt role="passenger" language={language} allowed={isIdleHome && !infoVisible} />
      <CommerceWorkspace onBrowsingReady={(infoSeen) => !infoSeen && !initialProfile && setInfoVisible(true)} />
      <BuyerInformationWindow
        visible={infoVisible}
        language={language}
        onBrowse={dismissInfo}
        onRegister={() => {
          dismissInfo();
          surroundings.openBuyerProfile();
        }}
      />
    </WorkspaceContext>
  );
}

/** Each sign-in gets a workspace of its own. */
export function BuyerWorkspace({ initialProfile = false }: { initialProfile?: boolean }) {
  const [owner] = useState(customerKelvo);
  const generation = useSyncExternalStore(owner.subscribeAuth, owner.authGeneration);
  const [first] = useState(generation);
  return <Shell key={generation} owner={owner} initialProfile={initialProfile && generation === first} />;
}
