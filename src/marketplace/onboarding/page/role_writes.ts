import { fieldsOf } from '../../../toolkit/lenient_values';
import { serviceCountryAvailable } from '../../discovery/places/service_countries';
import { currentApplication, isEditable, roleDraft, VEHICLE_INVALID } from '../records/role_form';
import type { OnboardingPage } from './onboarding_page';
import { isReady, type OnboardingState } from './onboarding_state';

export const maySaveRole = (state: OnboardingState): boolean =>
  isReady(state) &&
  serviceCountryAvailable(state.roleForm.country_code) &&
  state.roleForm.city_id !== '' &&
  isEditable(currentApplication(state));

export function maySubmitRole(state: OnboardingState): boolean {
  const application = currentApplication(state);
  return maySaveRole(state) && !state.roleDirty && application !== undefined && !application.blockers?.length;
}

export async function saveRoleDraft(page: OnboardingPage): Promise<void> {
  const state = page.get();
  const { role, roleForm } = state;
  if (!role || !maySaveRole(state)) return;
  const revision = currentApplication(state)?.current_revision ?? 0;
  let draft: ReturnType<typeof roleDraft>;
  try {
    draft = roleDraft(role, roleForm, revision, page.reason, new Date().getFullYear());
  } catch (failure) {
    if (fieldsOf(failure).message !== VEHICLE_INVALID) throw failure;
    // As a failed write it would speak of the connection.
    page.set({ notice: 'vehicle', error: null, refusals: state.refusals + 1 });
    return;
  }
  await page.run(async () => {
    await page.owner.api.saveRoleApplication(draft);
    // What was typed meanwhile is still unsaved.
    if (page.get().roleForm === roleForm) page.set({ roleDirty: false });
  });
}

export async function submitRole(page: OnboardingPage): Promise<void> {
  const application = currentApplication(page.get());
  if (!application || !maySubmitRole(page.get())) return;
  const body = { expected_revision: application.current_revision, reason: page.reason };
  await page.run(() => page.owner.api.submitRoleApplication(application.id, body));
}
