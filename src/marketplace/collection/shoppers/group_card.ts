import { useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { useLeavingForeground } from '../../ui_kit/frame/leaving_foreground';
import type { CollectedOrder, CollectionGroup } from './collection_records';

/** What each card of a venue group is given. */
export type GroupCardProps = {
  api: KelvoAPI;
  order: CollectedOrder;
  group: CollectionGroup;
  language: AppLanguage;
  t: Translate;
  /** False during a pause. */
  enabled: boolean;
  disabled: boolean;
  refreshVersion: number;
  /** The page's guarded runner. A body is built inside the write, so that a refused one shows like any failure. */
  run: (write: () => Promise<unknown>) => unknown;
};

/** A consent holds for the terms to which it was given, and is gone once they differ or the app leaves the front. */
export function useConsent(terms: unknown): [boolean, (given: boolean) => void] {
  const text = JSON.stringify([terms]);
  const [agreed, setAgreed] = useState<string | null>(null);
  if (agreed !== null && agreed !== text) setAgreed(null);
  useLeavingForeground(() => setAgreed(null));
  return [agreed === text, (given) => setAgreed(given ? text : null)];
}
