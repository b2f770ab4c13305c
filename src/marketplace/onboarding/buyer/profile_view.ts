import type { AppLanguage } from '../../../localisation/languages';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import type { OnboardingPage } from '../page/onboarding_page';
import type { OnboardingState } from '../page/onboarding_state';

/** What every section of the profile is drawn from. `t` answers the onboarding keys. */
export type ProfileView = { page: OnboardingPage; state: OnboardingState; t: Translate; language: AppLanguage };
