import type { ReactNode } from 'react';
import type { WorkbenchPerson } from '../../local_service/marketplace/ground/people';
import type { AppLanguage } from '../../src/localisation/languages';
import type { KelvoContext } from '../../src/marketplace/runtime/core/scope';
import type { KelvoOwner } from '../../src/marketplace/runtime/owner';
import type { Translate } from '../../src/marketplace/ui_kit/copy/language_from_t';

export type HostProps = {
  owner: KelvoOwner;
  language: AppLanguage;
  t: Translate;
  /** The rest of the address, for a page's own inputs. */
  params: Record<string, string | undefined>;
  onBack: () => void;
};

/** Each file of `pages/` exports `pages`: these, by name. */
export type WorkbenchPage = {
  context: Exclude<KelvoContext, 'BUYER'>;
  /** Who has something to see here. The first is signed in unless the address names another. */
  people: readonly [WorkbenchPerson, ...WorkbenchPerson[]];
  Host: (props: HostProps) => ReactNode;
};
