import { type ReactNode, useContext } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { Modal } from '../../../platform/tap_guard';
import { AboveKeyboard, PageArea } from '../../../visual_kit/above_keyboard';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { IconButton } from '../../ui_kit/controls/icon_button';
import { FrameWaysOut } from '../../ui_kit/frame/unsettled_write';
import { checkoutStyles } from './checkout_styles';

type Props = {
  title: string;
  subtitle?: string | null;
  animation: 'fade' | 'slide';
  backLabel: string;
  onBack: () => void;
  /** The system's back button. */
  onClose: () => void;
  headerEnd?: ReactNode;
  /** Stays in sight however far the page is scrolled. */
  failure?: string | null;
  footer: ReactNode;
  children: ReactNode;
};

/** A whole page above the workspace, with a header and one button at its foot. */
export function PageWindow({
  title,
  subtitle,
  animation,
  backLabel,
  onBack,
  onClose,
  headerEnd,
  failure,
  footer,
  children,
}: Props) {
  const waysOut = useContext(FrameWaysOut);
  return (
    <Modal
      aria-label={title}
      animationType={animation}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
    >
      <SafeAreaProvider>
        <AboveKeyboard>
          <PageArea style={kitStyles.page}>
            <View style={styles.header}>
              <IconButton icon="arrow-left" label={backLabel} onPress={onBack} />
              <View style={checkoutStyles.fill}>
                <OrvaText role="heading" style={kitStyles.heading}>
                  {title}
                </OrvaText>
                {subtitle ? <OrvaText style={checkoutStyles.muted}>{subtitle}</OrvaText> : null}
              </View>
              {headerEnd}
            </View>
            {failure ? (
              <OrvaText role="alert" accessibilityLiveRegion="assertive" style={[kitStyles.error, styles.footer]}>
                {failure}
              </OrvaText>
            ) : null}
            {waysOut && <View style={styles.footer}>{waysOut}</View>}
            <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
              {children}
            </ScrollView>
            <View style={styles.footer}>{footer}</View>
          </PageArea>
        </AboveKeyboard>
      </SafeAreaProvider>
    </Modal>
  );
}

const styles = StyleSheet.create({
  header: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 6,
  },
  content: { gap: 12, paddingHorizontal: 20, paddingVertical: 12 },
  footer: { paddingHorizontal: 20, paddingVertical: 12 },
});
