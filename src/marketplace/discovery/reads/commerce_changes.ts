import { useEffect } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { useSteady } from '../../ui_kit/reading/use_part_read';

/** What the workspace hands each of its browsing views. */
export type BrowsingProps = {
  api: KelvoAPI;
  actor: string | null;
  generation: number | null;
  enabled: boolean;
  refreshVersion: number;
  language: AppLanguage;
  t: Translate;
};

type ChangeScope = Pick<BrowsingProps, 'actor' | 'generation'> & { country: string; city: string };

/** The process has one such watch: a view that starts its own ends that of any other. */
export function useCommerceChanges(
  api: KelvoAPI,
  { actor, generation, country, city }: ChangeScope,
  enabled: boolean,
  onChanged: () => unknown,
  onDenied: () => void,
): void {
  const changed = useSteady(onChanged);
  const denied = useSteady(onDenied);
  useEffect(() => {
    if (!enabled || !actor) return;
    try {
      const binding = { projection: 'BUYER_PUBLIC', actor, generation, country, city };
      return api.watchCommerceChanges(binding, changed, denied);
    } catch {
      denied();
    }
  }, [api, enabled, actor, generation, country, city, changed, denied]);
}
