import { ShoppingHeader } from '../../ui_kit/frame/shopping_header';
import { changeCity, rootBack } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { pageHeading } from './page_heading';

const COMPACT_TABS = ['basket', 'order', 'orders', 'expenses', 'orderExpenses', 'resolution', 'replace', 'zemraBrowse'];

export function PageHeader() {
  const { workspace, language, t, languageControl, openAbout } = useWorkspace();
  const { title, location } = useBuyerState((state) => pageHeading(state, language, t));
  const { isHome, ...layout } = useBuyerState(({ tab, choosingCity, changingCity, shopping }) => ({
    isHome: tab === 'markets' && !choosingCity,
    countryCityPicker: tab === 'markets' && choosingCity && changingCity,
    titleFirst: tab === 'markets' ? choosingCity : tab === 'browse' && shopping?.kind === 'CITY',
    compact: COMPACT_TABS.includes(tab),
    dense: tab === 'browse' || tab === 'storefront',
  }));
  return (
    <ShoppingHeader
      {...layout}
      language={language}
      title={title}
      location={location}
      hideLocation={location === undefined}
      locationPress={isHome ? () => changeCity(workspace) : undefined}
      back={isHome ? undefined : () => rootBack(workspace)}
      about={openAbout}
      languageControl={languageControl}
    />
  );
}
