/*
 * Shares one storefront's page store, scope, look and language with its views through a React
 * context, so they needn't be passed down as props.
 */
import { createContext } from 'react';
import type { AppLanguage } from '../../../../localisation/languages';
import { useScreen, useScreenValue } from '../../../../toolkit/screen/screen_context';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import type { EditorPage } from '../store/listing_editor';
import type { ScanSession } from '../store/scan_session';
import type { StorefrontState } from '../store/storefront_state';

export const StorefrontContext = createContext<{
  page: EditorPage;
  scopeKey: string;
  placeLabel: string;
  scan?: ScanSession;
  hasBusinessLook: boolean;
  primaryActive: boolean;
  language: AppLanguage;
  t: Translate;
} | null>(null);

export const useStorefront = () => useScreen(StorefrontContext);

/**
 * The store is taken from the context, so a caller gives only a selector: (state) => state.offers
 * yields the offers.
 */
export const useStorefrontState = <Value>(select: (state: StorefrontState) => Value): Value =>
  useScreenValue(useStorefront().page, select);
