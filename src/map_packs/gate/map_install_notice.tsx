import type { AppLanguage } from '../../localisation/languages';
import { orvaColors, orvaFont } from '../../visual_kit/shop/design_tokens';
import type { MapInstallReport } from './map_bootstrap';
import { MapInstallProgress } from './map_install_progress';

const colors = { text: orvaColors.muted, track: orvaColors.border, fill: orvaColors.accent };

/** The progress of a map install on the marketplace's light screens. */
export function MapInstallNotice({ language, progress }: { language: AppLanguage; progress: MapInstallReport }) {
  return (
    <MapInstallProgress language={language} progress={progress} colors={colors} detail="percent" font={orvaFont()} />
  );
}
