import type { ComponentProps, ReactElement } from 'react';
import {
  WORKBENCH_PASSWORD,
  WORKBENCH_PEOPLE,
  type WorkbenchPerson,
} from '../../local_service/marketplace/ground/people';
import { workbenchPersonId } from '../../local_service/marketplace/ground/workbench_people';
import type { LocalService } from '../../local_service/server';
import { callService } from '../../local_service/test_client';
import { raiseSignInGeneration, setAccessToken, uuidv4 } from '../core_api/core_client';
import type { AppLanguage } from '../localisation/languages';
import type { KelvoContext } from '../marketplace/runtime/core/scope';
import { customerKelvo } from '../marketplace/runtime/owner';
import { onboardingTranslate } from '../marketplace/ui_kit/copy/onboarding_copy';
import { SellerWorkspace } from '../marketplace/workspace/seller/seller_workspace';
import type { SellerStart } from '../marketplace/workspace/seller/store/seller_state';
import { BusinessVisualContext } from '../visual_kit/shop/looks';
import { loadMarketplaceTexts } from './marketplace_texts';
import { drawInApp } from './render';
import { servedRuntime } from './served_runtime';

/** One of the workbench's people, who speaks to the local service directly. */
export async function workbenchPerson({ url }: LocalService, name: WorkbenchPerson) {
  const { phone } = WORKBENCH_PEOPLE[name];
  const body = { installation_id: uuidv4(), app_package: 'app.vesk.passenger', phone, password: WORKBENCH_PASSWORD };
  const token: string = (await callService(url, 'POST', '/api/auth/mobile/login', { body })).body.access_token;
  const call = (path: string, sent?: object, method = sent ? 'POST' : 'GET') =>
    callService(url, method, `/api/kelvo${path}`, { token, body: sent });
  return { token, call };
}

/** The same person with a runtime of their own, for a panel that is drawn without its page. */
export const servedPerson = async (service: LocalService, name: WorkbenchPerson, context: KelvoContext) =>
  servedRuntime(service, (await workbenchPerson(service, name)).token, workbenchPersonId(name), context);

type Seat = SellerStart & {
  SellerSync?: ComponentProps<typeof SellerWorkspace>['SellerSync'];
  as?: WorkbenchPerson;
  look?: 'plain' | 'business';
  language?: AppLanguage;
  onBack?: () => void;
};

/** Signs the app in as this person and draws the seller's workspace. Import `marketplace_edition` first. */
export async function drawSeller(service: LocalService, seat: Seat = {}): Promise<void> {
  const { as = 'owner', look = 'business', language = 'en', onBack = () => {}, ...start } = seat;
  setAccessToken((await workbenchPerson(service, as)).token);
  // Else the user of the last test's read is still at hand.
  raiseSignInGeneration();
  const t = onboardingTranslate(language, await loadMarketplaceTexts(language));
  const page: ReactElement = (
    <SellerWorkspace owner={customerKelvo()} language={language} t={t} onBack={onBack} {...start} />
  );
  const visual = look === 'business' ? { identity: 'test', language } : null;
  await drawInApp(<BusinessVisualContext value={visual}>{page}</BusinessVisualContext>);
}
