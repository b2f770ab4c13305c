import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import type { AppLanguage } from '../localisation/languages';
import { customerKelvo } from '../marketplace/runtime/owner';
import { CommerceWorkspace } from '../marketplace/workspace/commerce_workspace';
import { type BuyerState, isBusy } from '../marketplace/workspace/store/buyer_state';
import { createWorkspace } from '../marketplace/workspace/store/create_workspace';
import { WorkspaceContext } from '../marketplace/workspace/workspace_context';
import { idOf } from './marketplace';
import { loadMarketplaceTexts } from './marketplace_texts';
import { drawInApp } from './render';
import { heedBusyStore } from './shop_page';

export function signInBuyer(phone: string) {
  const installation = { installation_id: idOf(1), app_package: 'app.vesk.passenger' };
  return loginExistingMobileAccount(installation as never, phone, 'rivers');
}

/** Draws the workspace of the buyer who is signed in, at this place. Without a city it asks for no map. */
export async function drawWorkspace(place: Partial<BuyerState>, language: AppLanguage = 'en') {
  const t = await loadMarketplaceTexts(language);
  const workspace = createWorkspace(customerKelvo());
  workspace.set({ restored: true, ...place });
  // A press during a read that brings something new isn't sent.
  heedBusyStore(() => isBusy(workspace.get()) || workspace.isReading());
  await drawInApp(
    <WorkspaceContext value={{ workspace, language, t, languageControl: null, openBuyerProfile() {}, openAbout() {} }}>
      <CommerceWorkspace onBrowsingReady={() => {}} />
    </WorkspaceContext>,
  );
  return workspace;
}
