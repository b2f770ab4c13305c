import { hasEdits, isWriteBarred } from '../page/onboarding_state';
import { saveProfile } from '../page/profile_writes';
import { maySaveRole, maySubmitRole, saveRoleDraft, submitRole } from '../page/role_writes';
import { buyerFormText } from '../panels/profile_copy';
import { resaveAction } from '../panels/resave_action';
import { workPhoneTrouble } from '../records/person_onboarding';
import { namesPerson } from '../records/person_profile';
import { currentApplication, isEditable } from '../records/role_form';
import { businessPersonText } from './business_person_copy';
import type { PersonProps } from './person_look';
import { workPersonText } from './work_person_copy';

type Action = { title: string; disabled: boolean; onPress: () => void };

/** Saves the profile, or sends an unresolved save again. */
export function profileAction({ view, look }: PersonProps): Action {
  const { page, state, t, language } = view;
  const resave = resaveAction(view);
  if (resave) return resave;
  const titles = {
    plain: t('och.save'),
    business: buyerFormText(language, 'save'),
    work: workPersonText(language, 'save'),
  };
  const isSaved = look !== 'plain' && Boolean(state.projection?.profile) && !state.dirty;
  return {
    title: titles[look],
    disabled: isSaved || isWriteBarred(state) || !namesPerson(state.form),
    onPress: () => saveProfile(page, { businessLook: look === 'business' }),
  };
}

/** The one button of the business and the work look: the profile first, then the application's draft, then its review. */
export function footerAction({ view, look }: PersonProps): Action | null {
  const { page, state, t, language } = view;
  if (!state.projection) return null;
  // A form that is only prefilled isn't dirty, and no application can be saved before it.
  if (state.unresolved || state.dirty || !state.role || !state.projection.profile) return profileAction({ view, look });
  const application = currentApplication(state);
  if (look === 'work' && !isEditable(application) && !hasEdits(state)) return null;
  if (application && !state.roleDirty) {
    const lacksPhone = look === 'work' && workPhoneTrouble(state.projection) !== null;
    return { title: t('och.submit'), disabled: lacksPhone || !maySubmitRole(state), onPress: () => submitRole(page) };
  }
  return {
    title: look === 'work' ? t('och.save') : businessPersonText(language, 'saveApplication'),
    disabled: !maySaveRole(state),
    onPress: () => saveRoleDraft(page),
  };
}
