/*
 * Wraps a component and its props into a scene that takes no props, with the fonts, the language
 * and the chosen look around it. Importing it also registers the marketplace's texts.
 */
import type { ComponentType, ReactNode } from 'react';
import { useLanguagePreference } from '../../localisation/language_preference';
import { setEditionTexts } from '../../localisation/translate';
import { OrvaFontsBoundary } from '../../visual_kit/shop/fonts_boundary';
import { BusinessVisualContext } from '../../visual_kit/shop/looks';
import { readCatalogue } from '../texts/catalogue';
import { WorkVisualProvider } from './looks/work/work_visual';

// Runs once on import, so the texts are registered before a scene made here is drawn.
setEditionTexts(readCatalogue);

type Look = 'work' | 'business';

export const nothing = () => {};

/**
 * Both providers are there for each look. The business one gets null and the work one
 * `enabled={false}` when the look is another or none, so the tree keeps its shape.
 */
function InLook({ look, children }: { look: Look | undefined; children: ReactNode }) {
  const { language } = useLanguagePreference();
  return (
    <BusinessVisualContext value={look === 'business' ? { identity: 'gallery', language } : null}>
      <WorkVisualProvider enabled={look === 'work'} language={language}>
        {children}
      </WorkVisualProvider>
    </BusinessVisualContext>
  );
}

/** A scene of the gallery with the marketplace's texts and faces. */
export const scene =
  <Props extends object>(Scene: ComponentType<Props>, props: Props, look?: Look) =>
  (): ReactNode => (
    <OrvaFontsBoundary>
      <InLook look={look}>
        <Scene {...props} />
      </InLook>
    </OrvaFontsBoundary>
  );
