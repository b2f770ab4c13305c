/*
 * Fits a source's picture to a line of the basket, working out its source and kind from the
 * snapshot and passing the remaining props straight on.
 */
import { View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { SourceThumbnail } from '../../discovery/photos/source_thumbnail';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { lineMediaSource } from '../../ui_kit/format/order_presentation';
import type { LineSnapshot } from './basket_records';

type Props = {
  line: { snapshot?: LineSnapshot | null };
  api: KelvoAPI;
  scopeKey: string;
  enabled: boolean;
  language: AppLanguage;
  t: Translate;
  size: number;
};

export function LineThumbnail({ line, language, size, ...reads }: Props) {
  // The box is at least 56 wide: a size of 40 gives 56, and 64 stays 64, while the picture's
  // height follows `size` itself.
  return (
    <View style={{ width: Math.max(size, 56) }}>
      <SourceThumbnail
        {...reads}
        source={lineMediaSource(line, language)}
        kind={line.snapshot?.source_type ?? 'REGISTERED_SELLER'}
        thumbnailHeight={size}
        compact
        helpTarget44
      />
    </View>
  );
}
