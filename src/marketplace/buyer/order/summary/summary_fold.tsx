import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { onFirstTap } from '../../../../platform/double_tap';
import { Button } from '../../../ui_kit/controls/button';
import { useAimed } from '../../../ui_kit/frame/landmark';
import { orderCopy } from '../../checkout/order_copy';
import { orderStyles } from './order_styles';

/** Hidden from eyes and screen readers, but mounted: what it holds keeps its state and its reads. */
export const Shown = ({ when, children }: { when: boolean; children: ReactNode }) => (
  <View style={when ? orderStyles.stack : orderStyles.hidden} aria-hidden={!when}>
    {children}
  </View>
);

type Props = {
  compact: boolean;
  language: AppLanguage;
  title?: string;
  /** The places inside: the fold opens when the page leads to one. */
  holds?: (place: string) => boolean;
  children: ReactNode;
};

export function BuyerOrderSummaryFold({ compact, language, title, holds, children }: Props) {
  const [isOpen, setOpen] = useState(false);
  useAimed(
    (place) => holds?.(place) === true,
    () => compact && setOpen(true),
  );
  const isHidden = compact && !isOpen;
  // One shape for both: a form inside outlives the moment in which the fold closes.
  return (
    <View style={compact && styles.fold}>
      {compact && (
        <Button
          compact
          secondary
          title={title ?? orderCopy(language, isOpen ? 'hideDetails' : 'details')}
          onPress={onFirstTap(() => setOpen(!isOpen))}
        />
      )}
      <View style={isHidden && orderStyles.hidden} aria-hidden={isHidden}>
        {children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ fold: { marginTop: 6 } });
