/*
 * Shows the photo that belongs to a source at its revision, or a placeholder of the same height.
 * `SourceThumbnail` works out the label and the binding and learns from `VisibleMedia` whether the
 * view is near the screen; `ThumbnailImage` passes the binding to `useThumbnail` and draws what
 * comes back. The automatic read, the retry button and the image's own error all go through that
 * hook, which supplies `uri` and `failed`. A showcase photo also carries help text about what it
 * is.
 */
import { Image, Pressable, StyleSheet, View } from 'react-native';
import { showAlert } from '../../../platform/dialogs';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { textIn } from '../../texts/language_tuple';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { languageFromT, type Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { shoppingLabel } from '../../ui_kit/format/labels';
import { publicProductName } from '../../ui_kit/format/product_name';
import { AutomaticRead, useAutomaticReadOwner } from '../../ui_kit/frame/automatic_read';
import { VisibleMedia } from '../../ui_kit/frame/visible_media';
import { type ThumbnailBinding, thumbnailBinding } from './thumbnail';
import { useThumbnail } from './use_thumbnail';

const NO_PHOTO = ['No photo', 'Нет фото', 'Акс нест', 'Sin foto', 'Rasm yo‘q'] as const;

type Presentation = {
  api: KelvoAPI;
  /** Names the view and the item. */
  scopeKey: string;
  enabled: boolean;
  /** Nothing is read, but a photo on screen stays for its own time. */
  held?: boolean;
  t: Translate;
  hero?: boolean;
  thumbnailHeight?: number;
  compact?: boolean;
  /**
   * Makes the compact help button itself 44 points wide and high. Without it the 22-point icon
   * gets 11 points of touch area on each side, which also comes to 44 but leaves its box in the
   * layout small.
   */
  helpTarget44?: boolean;
  tileFrame?: boolean;
};

/**
 * An explicit `visible` wins over the measured nearness, and `enabled` false overrules both. The
 * default kind applies only to undefined: a null kind gives no binding and so no photo.
 */
export function SourceThumbnail({
  source,
  kind = 'REGISTERED_SELLER',
  visible,
  ...shown
}: Presentation & { source: unknown; kind?: string | null; visible?: boolean }) {
  const language = useShoppingLanguage() ?? languageFromT(shown.t);
  const alt = shoppingLabel(publicProductName(source, language), language, shown.t('kelvo.product'), 'product');
  const binding = thumbnailBinding(kind, source);
  return (
    <VisibleMedia enabled={shown.enabled} style={shown.tileFrame && styles.frame}>
      {(isNear) => (
        <ThumbnailImage {...shown} binding={binding} alt={alt} enabled={shown.enabled && (visible ?? isNear)} />
      )}
    </VisibleMedia>
  );
}

function heightOf({ hero, thumbnailHeight = Number.NaN }: Presentation, isShopping: boolean): number {
  // A given height is clamped: 300 becomes 164, or 248 for a hero, and 20 becomes 56. The NaN
  // default is not finite, so a missing height falls through to the fixed ones.
  if (Number.isFinite(thumbnailHeight)) return Math.max(56, Math.min(hero ? 248 : 164, thumbnailHeight));
  if (isShopping) return hero ? 164 : 96;
  return hero ? 248 : 128;
}

function ThumbnailImage(props: Presentation & { binding: ThumbnailBinding | null; alt: string }) {
  const { api, binding, scopeKey, enabled, held, alt, t, compact, helpTarget44 } = props;
  const shopping = useShoppingLanguage();
  const isReadAgain = useAutomaticReadOwner();
  const { uri, failed, read, fail } = useThumbnail(api, binding, scopeKey, enabled, held);
  const height = heightOf(props, shopping !== null);
  const canRead = enabled && !held && binding !== null;
  // Left out where an automatic-read owner is present, as failed reads are repeated there without
  // a tap.
  const offersRetry = failed && canRead && !isReadAgain;
  // Spoken only: the words on the placeholder come from `NO_PHOTO`. The placeholder is drawn when
  // there is no binding or the read failed; a photo still on its way gets an empty box instead.
  const missing = shopping
    ? shoppingCopy(shopping, 'photo')
    : t(failed ? 'kelvo.photo.failed' : 'kelvo.photo.placeholder');
  // In the shopping look a showcase photo gets a caption or icon that opens the help on a tap.
  // Elsewhere the help stands below as a notice, once there is a photo.
  const showcase = binding?.purpose && shopping ? shoppingCopy(shopping, 'presentationPhoto') : null;
  const help = t('kelvo.store.supplementalHelp');
  return (
    <>
      {/* A photo that comes on screen, or is no longer held, is read anyway. */}
      {canRead && <AutomaticRead onRead={read} blocked={!shopping && !failed} />}
      {uri ? (
        <Image
          source={{ uri }}
          accessible
          aria-label={alt}
          resizeMode="contain"
          onError={fail}
          style={{ width: '100%', height }}
        />
      ) : binding && !failed ? (
        // On its way, or off the screen. The name stands beside it.
        <View style={{ height }} />
      ) : (
        <View accessible role="img" aria-label={missing} style={[styles.placeholder, { height }]}>
          <OrvaIcon name="image-off" size={20} color={orvaColors.muted} />
          <OrvaText style={styles.words}>{textIn(NO_PHOTO, shopping ?? languageFromT(t))}</OrvaText>
        </View>
      )}
      {offersRetry && compact && (
        <Pressable role="button" aria-label={t('kelvo.photo.retry')} onPress={read} style={styles.target}>
          <OrvaIcon name="refresh-cw" size={20} />
        </Pressable>
      )}
      {offersRetry && !compact && <Button secondary title={t('kelvo.photo.retry')} onPress={read} />}
      {showcase !== null && (
        <Pressable
          role="button"
          aria-label={showcase}
          accessibilityHint={help}
          hitSlop={compact && !helpTarget44 ? 11 : undefined}
          onPress={() => showAlert(showcase, help)}
          style={compact ? [styles.corner, helpTarget44 && styles.target] : styles.caption}
        >
          {compact ? (
            <OrvaIcon name="circle-help" size={22} />
          ) : (
            <OrvaText style={kitStyles.muted}>{showcase}</OrvaText>
          )}
        </Pressable>
      )}
      {binding?.purpose && !shopping && uri !== null && <Notice text={help} />}
    </>
  );
}

const styles = StyleSheet.create({
  frame: { minHeight: 123, justifyContent: 'center', overflow: 'hidden', borderRadius: 12, backgroundColor: '#F6F2E8' },
  placeholder: { alignItems: 'center', justifyContent: 'center', gap: 2 },
  words: { fontSize: 11, lineHeight: 15, textAlign: 'center', color: orvaColors.muted },
  target: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  corner: { position: 'absolute', right: 0, bottom: 0 },
  caption: { minHeight: 44, justifyContent: 'center' },
});
