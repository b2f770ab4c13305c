import { OnboardingWorkspace } from '../../../src/marketplace/onboarding/onboarding_workspace';
import type { HostProps, WorkbenchPage } from '../page';

/** `&role=STAFF_HELPER` opens it with another role. */
function Person({ params, applyAs, ...host }: HostProps & { context: WorkbenchPage['context']; applyAs?: string }) {
  return <OnboardingWorkspace {...host} initialRole={params.role ?? applyAs} />;
}

export const pages: Record<string, WorkbenchPage> = {
  seller_profile: {
    context: 'SELLER',
    people: ['newcomer', 'owner', 'preparer'],
    Host: (host) => <Person {...host} context="SELLER" />,
  },
  courier_profile: { context: 'COURIER', people: ['courier'], Host: (host) => <Person {...host} context="COURIER" /> },
  courier_application: {
    context: 'COURIER',
    people: ['courier'],
    Host: (host) => <Person {...host} context="COURIER" applyAs="COURIER" />,
  },
  shopper_profile: { context: 'ZEMRA', people: ['shopper'], Host: (host) => <Person {...host} context="ZEMRA" /> },
  shopper_application: {
    context: 'ZEMRA',
    people: ['shopper'],
    Host: (host) => <Person {...host} context="ZEMRA" applyAs="ZEMRA" />,
  },
};
