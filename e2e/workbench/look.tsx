import { type ReactNode, useMemo } from 'react';
import type { AppLanguage } from '../../src/localisation/languages';
import { BusinessVisualContext, WorkVisualContext } from '../../src/visual_kit/shop/looks';
import type { WorkbenchPage } from './page';

type Props = { page: WorkbenchPage; language: AppLanguage; plain: boolean; children: ReactNode };

export function Look({ page, language, plain, children }: Props) {
  const look = useMemo(() => ({ identity: 'workbench', role: page.context, language }), [page, language]);
  if (plain) return children;
  if (page.context === 'SELLER') return <BusinessVisualContext value={look}>{children}</BusinessVisualContext>;
  return <WorkVisualContext value={look}>{children}</WorkVisualContext>;
}
