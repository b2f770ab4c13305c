import type { KelvoContext } from '../../runtime/core/scope';
import type { KelvoOwner } from '../../runtime/owner';

const KINDS = { BUYER: 'Buyer', SELLER: 'Business', COURIER: 'Work', ZEMRA: 'Work' } as const;

/** The runtime's draft of the profile for this context, and its way to settle a journaled save. */
export function profileKeeping({ runtime, api }: KelvoOwner, context: KelvoContext) {
  const kind = KINDS[context];
  return {
    saveDraft: runtime[`save${kind}ProfileDraft`],
    loadDraft: runtime[`load${kind}ProfileDraft`],
    clearDraft: runtime[`clear${kind}ProfileDraft`],
    resumeSave: api[`resume${kind}ProfileSave`],
  };
}

export type ProfileKeeping = ReturnType<typeof profileKeeping>;
