import { createContext, type ReactNode } from 'react';
import type { AppLanguage } from '../../localisation/languages';
import { useScreen, useScreenValue } from '../../toolkit/screen/screen_context';
import type { ProfileSection } from '../onboarding/page/onboarding_state';
import type { Translate } from '../ui_kit/copy/language_from_t';
import type { BuyerState } from './store/buyer_state';
import type { Workspace } from './store/buyer_store';

/** What the shell gives the workspace's pages. */
export type Surroundings = {
  language: AppLanguage;
  t: Translate;
  languageControl: ReactNode;
  /** Where the phone is. */
  shoppingLocation?: { country_code: string; city_id: string | null; city_name: string | null };
  /** On its index, or on the part that the buyer is sent for. */
  openBuyerProfile: (section?: ProfileSection) => void;
  openAbout: () => void;
};

export const WorkspaceContext = createContext<(Surroundings & { workspace: Workspace }) | null>(null);

export const useWorkspace = () => useScreen(WorkspaceContext);

export const useBuyerState = <Value>(select: (state: BuyerState) => Value): Value =>
  useScreenValue(useWorkspace().workspace, select);
