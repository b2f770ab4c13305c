import type { AppLanguage } from '../../../localisation/languages';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import type { OnboardingPage } from '../page/onboarding_page';
import type { OnboardingState } from '../page/onboarding_state';

/** What every part of the page is drawn from. */
export type ProfileView = {
  page: OnboardingPage;
  state: OnboardingState;
  /** Answers the onboarding keys too. */
  t: Translate;
  language: AppLanguage;
  identity: string;
  /** The session is bound and the app is in front. */
  enabled: boolean;
  sessionError: string | null;
};
