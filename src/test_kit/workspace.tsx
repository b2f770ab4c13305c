import type { AppLanguage } from '../localisation/languages';
import { customerKelvo } from '../marketplace/runtime/owner';
import { CommerceWorkspace } from '../marketplace/workspace/commerce_workspace';
import type { BuyerState } from '../marketplace/workspace/store/buyer_state';
import { createWorkspace } from '../marketplace/workspace/store/create_workspace';
import { WorkspaceContext } from '../marketplace/workspace/workspace_context';
import { loadMarketplaceTexts } from './marketplace_texts';
import { drawInApp } from './render';

/** Draws the workspace of the buyer who is signed in, at this place. Without a city it asks for no map. */
export async function drawWorkspace(place: Partial<BuyerState>, language: AppLanguage = 'en') {
  const t = await loadMarketplaceTexts(language);
  const workspace = createWorkspace(customerKelvo());
  workspace.set({ restored: true, ...place });
  await drawInApp(
    <WorkspaceContext value={{ workspace, language, t, languageControl: null, openBuyerProfile() {}, openAbout() {} }}>
      <CommerceWorkspace onBrowsingReady={() => {}} />
    </WorkspaceContext>,
  );
  return workspace;
}
