/*
 * Draws a secret code for the person who holds it: large digits, a QR picture if there is one, and
 * the time it is valid until. The same content can stand inside a page or fill a window of its
 * own. Nothing here keeps the code or times it out; it stays visible for as long as the caller
 * renders it.
 */
import { Image, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Value } from '../../ui_kit/controls/value';
import { businessDate } from '../../ui_kit/format/business_dates';
import { CodeWindow } from './code_window';
import { handoffText, scanText } from './handoff_text';
import type { ShownSecret } from './purpose_code';

type Props = { value: ShownSecret; language: AppLanguage };

/**
 * The digits are spaced out in the label, so '012345' becomes '0 1 2 3 4 5' and isn't read out as
 * one number.
 */
export function CodeDigits({ code, label }: { code: string; label: string }) {
  // The label takes the text's place for a screen reader, so it has to say the digits too.
  return (
    <View accessible role="group" aria-label={`${label}: ${[...code].join(' ')}`} aria-live="polite">
      <OrvaText selectable style={styles.digits}>
        {code}
      </OrvaText>
    </View>
  );
}

/**
 * The QR picture is optional: null, undefined and an empty string all leave just the digits, which
 * are enough for typed entry.
 */
export function PrivateCode({ value, language }: Props) {
  return (
    <>
      <CodeDigits code={value.code} label={handoffText(language, 'code')} />
      {value.qr_content_base64 ? (
        <Image
          accessible
          accessibilityLabel={scanText(language, value.purpose)}
          source={{ uri: `data:image/png;base64,${value.qr_content_base64}` }}
          style={styles.picture}
        />
      ) : null}
      <Value
        title={handoffText(language, 'deadline')}
        value={value.deadline && businessDate(value.deadline, language)}
        literal
      />
    </>
  );
}

/**
 * The hide button and the system's own request to close both end in `onClose`, so the caller has
 * one place to drop the code.
 */
export function PrivateCodeWindow({ value, language, onClose }: Props & { onClose(): void }) {
  const title = handoffText(language, 'code');
  return (
    <CodeWindow
      label={title}
      onClose={onClose}
      header={
        <OrvaText role="heading" style={kitStyles.title}>
          {title}
        </OrvaText>
      }
      foot={<Button secondary title={handoffText(language, 'hide')} onPress={onClose} />}
    >
      <PrivateCode value={value} language={language} />
    </CodeWindow>
  );
}

const styles = StyleSheet.create({
  digits: { fontSize: 34, lineHeight: 46, fontWeight: '700', letterSpacing: 5, textAlign: 'center' },
  picture: { width: 240, height: 240, alignSelf: 'center', backgroundColor: '#FFFFFF' },
});
