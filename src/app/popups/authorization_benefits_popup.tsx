import { type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import type { PassengerCapabilityKey } from '../../core_api/capability_policy';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { OrvaButton, OrvaSignButton } from '../../visual_kit/button';
import { PopupWindow } from '../../visual_kit/popup_window';
import { orvaTheme } from '../../visual_kit/theme';
import { benefitTextKeys, scrollThumb } from './authorization_benefits';

/** Tells a passenger what opens once their account is verified. */
export function PassengerAuthorizationBenefitsPopup({
  visible,
  capabilityKeys,
  onDismiss,
  onVerify,
}: {
  visible: boolean;
  capabilityKeys: readonly PassengerCapabilityKey[];
  onDismiss: () => void;
  onVerify: () => void;
}) {
  const { ready, t } = useLanguagePreference();
  const { width, height, fontScale } = useWindowDimensions();
  const textKeys = benefitTextKeys(capabilityKeys);
  if (!visible || !ready || textKeys.length === 0) return null;
  // In large text the title wraps, and all texts scroll with the list: else they would leave it no room.
  const isCramped = width / fontScale < 340;
  const heading = (
    <View style={styles.heading}>
      <Text style={styles.eyebrow}>{t('authBenefits.eyebrow')}</Text>
      {isCramped ? (
        <Text role="heading" style={styles.title}>
          {t('authBenefits.title')}
        </Text>
      ) : (
        <FittingText role="heading" style={styles.title} smallest={0.78}>
          {t('authBenefits.title')}
        </FittingText>
      )}
      <Text style={styles.intro}>{t('authBenefits.intro')}</Text>
    </View>
  );
  const footer = <Text style={styles.footer}>{t('authBenefits.footer')}</Text>;
  return (
    <PopupWindow
      label={t('authBenefits.title')}
      onClose={onDismiss}
      style={[styles.card, { maxHeight: Math.min(height * 0.84, 700) }]}
    >
      <View style={styles.top}>
        <View style={styles.badge} aria-hidden>
          <Text style={styles.badgeText}>ID</Text>
        </View>
        <OrvaSignButton sign="×" label={t('authBenefits.close')} onPress={onDismiss} />
      </View>
      {!isCramped && heading}
      <BenefitList texts={textKeys.map((key) => t(key))} before={isCramped && heading} after={isCramped && footer} />
      {!isCramped && footer}
      <OrvaButton label={t('reservations.verifyAccount')} onPress={onVerify} />
    </PopupWindow>
  );
}

function BenefitList({ texts, before, after }: { texts: string[]; before: ReactNode; after: ReactNode }) {
  const [visible, setVisible] = useState(0);
  const [content, setContent] = useState(0);
  const [offset, setOffset] = useState(0);
  return (
    <View style={styles.list}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={styles.lines}
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={16}
        onLayout={({ nativeEvent }) => setVisible(nativeEvent.layout.height)}
        onContentSizeChange={(_, height) => setContent(height)}
        onScroll={({ nativeEvent }) => setOffset(nativeEvent.contentOffset.y)}
      >
        {before}
        {texts.map((text, index) => (
          <View key={text} style={styles.line}>
            <View style={[styles.dot, { backgroundColor: DOTS[index % DOTS.length] }]} />
            <Text style={styles.lineText}>{text}</Text>
          </View>
        ))}
        {after}
      </ScrollView>
      <View style={styles.track} aria-hidden>
        <View style={[styles.thumb, scrollThumb({ visible, content, offset })]} />
      </View>
    </View>
  );
}

const DOTS = [orvaTheme.success, orvaTheme.info, orvaTheme.warning];

const styles = StyleSheet.create({
  card: { gap: 6 },
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', marginBottom: 6 },
  badge: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: orvaTheme.accentSoft,
  },
  badgeText: { color: orvaTheme.accent, fontSize: 17, fontWeight: '900' },
  heading: { gap: 6 },
  eyebrow: { flexShrink: 0, color: orvaTheme.accent, fontSize: 14, lineHeight: 18, fontWeight: '800' },
  title: { flexShrink: 0, color: orvaTheme.text, fontSize: 21, lineHeight: 28, fontWeight: '800' },
  intro: { flexShrink: 0, color: orvaTheme.textSoft, fontSize: 15, lineHeight: 21 },
  list: { flexDirection: 'row', flexShrink: 1, gap: 12, marginVertical: 10 },
  lines: { flex: 1 },
  line: { flexDirection: 'row', gap: 12, paddingVertical: 8 },
  dot: { width: 9, height: 9, marginTop: 7, borderRadius: 4.5 },
  lineText: { flex: 1, color: orvaTheme.text, fontSize: 15, lineHeight: 22 },
  track: { width: 4, borderRadius: 2, backgroundColor: 'rgba(145, 160, 178, 0.2)' },
  thumb: { position: 'absolute', width: 4, borderRadius: 2, backgroundColor: orvaTheme.accent },
  footer: { flexShrink: 0, color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 18, marginBottom: 8 },
});
