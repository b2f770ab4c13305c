/*
 * Draws the parts of the camera screen that hold no state: the strip of steps, a centred panel
 * with icon and text, and the preview of a taken photo. What they show comes from their props. The
 * presentation decides the preview's look: none gives the bare camera area, the business layout a
 * tall dark frame, and any other a lower frame with a product card beneath.
 */
import { Image, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { kitText } from '../copy/kit_text';
import type { Translate } from '../copy/language_from_t';
import type { Shot } from './capture_session';

/**
 * A missing `layout` means the buyer's look. `lines` may be empty but must be there, since it is
 * joined without a check.
 */
export type CameraPresentation = { title?: string; layout?: 'business'; product?: string; lines: readonly string[] };

/**
 * Shown from left to right in this order; the names are also the keys for `kitText`.
 */
const STEPS = ['stepProduct', 'stepPlace', 'stepPhoto'] as const;

/**
 * The photo step is marked as current in all cases, because the strip appears only on the camera
 * screen.
 */
export function StepStrip({ language }: { language: AppLanguage }) {
  return (
    <View style={styles.steps}>
      {STEPS.map((step) => (
        <OrvaText key={step} style={[kitStyles.muted, styles.step, step === 'stepPhoto' && styles.currentStep]}>
          {kitText(language, step)}
        </OrvaText>
      ))}
    </View>
  );
}

export function CameraPanel({ icon, title, hint }: { icon: OrvaIconName; title: string; hint: string }) {
  return (
    <View style={styles.panel}>
      <View style={styles.iconBox}>
        <OrvaIcon name={icon} size={32} />
      </View>
      <OrvaText role="heading" style={[kitStyles.heading, styles.centred]}>
        {title}
      </OrvaText>
      <OrvaText style={[kitStyles.muted, styles.centred]}>{hint}</OrvaText>
    </View>
  );
}

/**
 * Draws the picture from the payload's Base64 and not from the file at `shot.uri`, so the user
 * confirms the same content that is handed over.
 */
export function ShotPreview({
  shot,
  presentation,
  t,
}: {
  shot: Shot;
  presentation?: CameraPresentation;
  t: Translate;
}) {
  const isBusiness = presentation?.layout === 'business';
  // Counts only when there is a presentation; without one the image takes `cameraArea` instead.
  const framed = isBusiness ? styles.businessPreview : styles.buyerPreview;
  return (
    <>
      <Image
        accessible
        aria-label={t('kelvo.cameraPreview')}
        source={{ uri: `data:image/jpeg;base64,${shot.payload.content_base64}` }}
        resizeMode="contain"
        style={presentation ? framed : cameraArea}
      />
      {presentation && !isBusiness && (
        <View style={kitStyles.card}>
          {presentation.product ? <OrvaText style={kitStyles.heading}>{presentation.product}</OrvaText> : null}
          <OrvaText style={kitStyles.muted}>{presentation.lines.join('\n')}</OrvaText>
        </View>
      )}
      <OrvaText style={kitStyles.muted}>{t('kelvo.cameraPreviewHelp')}</OrvaText>
    </>
  );
}

const styles = StyleSheet.create({
  steps: { flexDirection: 'row', gap: 8 },
  step: { flex: 1, paddingTop: 6, borderTopWidth: 3, borderColor: orvaColors.border },
  currentStep: { borderColor: orvaColors.accent, color: orvaColors.text, fontWeight: '600' },
  panel: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 10 },
  iconBox: { padding: 18, borderRadius: 20, backgroundColor: orvaColors.soft },
  centred: { textAlign: 'center' },
  area: { flex: 1, minHeight: 274, borderRadius: 12, overflow: 'hidden' },
  buyerPreview: { height: 274, borderRadius: 12, backgroundColor: orvaColors.pale },
  businessPreview: { height: 420, borderRadius: 12, backgroundColor: '#292C28' },
});

/**
 * Shared with the live camera, so that the picture keeps its box when the plain preview replaces
 * it. It reads `styles` while the module loads and so must stay below it.
 */
export const cameraArea = styles.area;
