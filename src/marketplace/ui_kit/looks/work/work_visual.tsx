import { type ReactNode, useMemo } from 'react';
import type { AppLanguage } from '../../../../localisation/languages';
import { useWorkVisual, WorkVisualContext } from '../../../../visual_kit/shop/looks';

/** Puts the pages inside it in the work look. */
export function WorkVisualProvider({
  enabled = true,
  role = 'HUB',
  language = 'en',
  children,
}: {
  enabled?: boolean;
  role?: string;
  language?: AppLanguage;
  children?: ReactNode;
}) {
  const look = useMemo(() => (enabled ? { role, language } : null), [enabled, role, language]);
  return <WorkVisualContext value={look}>{children}</WorkVisualContext>;
}

/** For a page of another role inside the work look; it never turns the look on. @public */
export function WorkRoleBoundary({ role, children }: { role: string; children?: ReactNode }) {
  const look = useWorkVisual();
  return (
    <WorkVisualProvider enabled={look !== null} role={role} language={look?.language}>
      {children}
    </WorkVisualProvider>
  );
}
