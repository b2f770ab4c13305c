import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { onBackButton } from '../../../platform/back_button';
import { buyerText } from '../../../sign_in/buyer_text';
import { completionText } from '../../ui_kit/copy/completion_text';
import { ShoppingHeader } from '../../ui_kit/frame/shopping_header';
import type { OnboardingPage } from '../page/onboarding_page';
import { isBusy, type OnboardingState, type ProfileSection } from '../page/onboarding_state';
import { PhotoPanel } from '../panels/evidence_panels';
import { OnboardingFrame } from '../panels/onboarding_frame';
import { buyerAddressHeading, buyerAddressListTitle, buyerProfileHeading } from '../panels/profile_copy';
import type { ProfileView } from '../panels/profile_view';
import type { BuyerLocation } from '../records/saved_address';
import { type AddressMapPicker, AddressSection } from './address_section';
import { ContactSection, PersonalSection } from './person_sections';
import { ProfileFooter } from './profile_footer';
import { BuyerProfileIndex, type ProfileIndexExtras } from './profile_index';

export type BuyerProfileInputs = ProfileIndexExtras & {
  AddressMapPicker?: AddressMapPicker;
  /** What the buyer was sent here for. A newcomer's first details come before it. */
  wantedSection?: ProfileSection | null;
  /** Where a new address starts. */
  buyerLocation?: BuyerLocation | null;
  /** Stands under the index only. */
  buyerNavigationFooter?: ReactNode;
  onBack: () => void;
};

function titleOf({ section, editedAddress, projection }: OnboardingState, language: AppLanguage): string {
  if (section === 'addresses') {
    if (editedAddress === null) return buyerAddressListTitle(language);
    const isSaved = projection?.profile?.data.saved_addresses.some(({ id }) => id === editedAddress);
    return isSaved ? completionText(language, 'addressEdit') : buyerAddressHeading(language, 'form');
  }
  return section ? buyerText(language, section) : buyerProfileHeading(language);
}

/** From an address to the list, from a section to the index. False on the index. */
function stepUp(page: OnboardingPage): boolean {
  const { section, editedAddress, pending, stale, notice } = page.get();
  if (section === null) return false;
  // What is wrong with a section stays in it.
  if (!pending && !stale) page.set({ error: null });
  page.set({ notice: notice === 'saved' || notice === 'storage' ? notice : null });
  page.set(
    section === 'addresses' && editedAddress !== null ? { editedAddress: null } : { section: null, preview: null },
  );
  return true;
}

function useWantedSection({ page, state }: ProfileView, wanted: ProfileSection | null = null): void {
  const [ahead, setAhead] = useState(wanted);
  const { projection, section } = state;
  const isShown = projection !== null && section !== 'personal' && !isBusy(state);
  useEffect(() => {
    if (!ahead || !isShown) return;
    setAhead(null);
    const { projection, section } = page.get();
    if (projection?.profile && section === null) page.set({ section: ahead });
  }, [page, ahead, isShown]);
}

/** An index of four sections, one of them open at a time. */
export function BuyerProfile({ view, ...inputs }: BuyerProfileInputs & { view: ProfileView }) {
  const { page, state, language, identity } = view;
  const { section } = state;
  useWantedSection(view, inputs.wantedSection);
  const back = () => {
    const { section: left, editedAddress } = page.get();
    // Who was sent to one section goes straight back to what they were doing.
    const isDone = left !== null && left === inputs.wantedSection && editedAddress === null;
    if (isDone || !stepUp(page)) inputs.onBack();
  };
  const backByButton = useEffectEvent(back);
  useEffect(
    () =>
      onBackButton(() => {
        backByButton();
        return true;
      }),
    [],
  );
  return (
    <OnboardingFrame
      view={view}
      shoppingLanguage={language}
      pageKey={`${identity}:${section}:${state.editedAddress}`}
      header={<ShoppingHeader language={language} title={titleOf(state, language)} hideLocation compact back={back} />}
      lead={
        section === null && (
          <BuyerProfileIndex
            language={language}
            onOpen={(opened) => page.set({ section: opened, ...(state.notice === 'saved' && { notice: null }) })}
            onAccess={inputs.onAccess}
            accessLabel={inputs.accessLabel}
            languageControl={inputs.languageControl}
          />
        )
      }
      footer={
        <>
          {state.projection && <ProfileFooter {...view} buyerLocation={inputs.buyerLocation} onBack={back} />}
          {section === null && inputs.buyerNavigationFooter}
        </>
      }
    >
      {section === 'personal' && <PersonalSection {...view} />}
      {section === 'contact' && <ContactSection {...view} />}
      {section === 'addresses' && <AddressSection {...view} MapPicker={inputs.AddressMapPicker} />}
      {section === 'photo' && <PhotoPanel {...view} />}
    </OnboardingFrame>
  );
}
