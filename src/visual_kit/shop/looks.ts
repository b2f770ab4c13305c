// Which look the controls wear: business before work, both before the buyer's. Every control reads this file, so it
// imports none of them.
import { createContext, type ReactNode, useContext } from 'react';
import type { AppLanguage } from '../../localisation/languages';

/** The looks differ in sizes and shapes, not in colours: what each calls its own is `orvaColors`. @public */
export {
  orvaColors as businessColors,
  orvaColors as buyerColors,
  orvaColors as colors,
  orvaColors as workColors,
} from './design_tokens';

export type WorkVisual = { role: string; language: AppLanguage };
export type BusinessVisual = { identity: string; language: AppLanguage; toolbar?: ReactNode };

/** The shopping language on a buyer's page, null elsewhere. */
export const BuyerShoppingContext = createContext<AppLanguage | null>(null);
export const WorkVisualContext = createContext<WorkVisual | null>(null);
export const BusinessVisualContext = createContext<BusinessVisual | null>(null);
export const BusinessMenuContext = createContext(false);

export const useShoppingLanguage = () => useContext(BuyerShoppingContext);
export const useWorkVisual = () => useContext(WorkVisualContext);
export const useBusinessVisual = () => useContext(BusinessVisualContext);
