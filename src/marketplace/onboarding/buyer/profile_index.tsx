import { type ComponentProps, cloneElement, type ReactElement } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { buyerText } from '../../../sign_in/buyer_text';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { languageNames, presentationText } from '../../../visual_kit/shop/presentation_texts';
import { completionText } from '../../ui_kit/copy/completion_text';
import type { ProfileSection } from '../page/onboarding_state';
import { Emblem } from '../panels/emblem';
import { profileText } from '../panels/profile_copy';

const ROWS = [
  ['personal', 'user-round'],
  ['contact', 'phone'],
  ['addresses', 'map-pin'],
  ['photo', 'camera'],
] as const;

export type ProfileIndexExtras = {
  onAccess?: () => void;
  accessLabel?: string;
  languageControl?: ReactElement<{ iconOnly?: boolean }>;
};

export function BuyerProfileIndex({
  language,
  onOpen,
  onAccess,
  accessLabel,
  languageControl,
}: ProfileIndexExtras & { language: AppLanguage; onOpen: (section: ProfileSection) => void }) {
  return (
    <>
      <Emblem icon="user-round" heading={buyerText(language, 'personal')} text={profileText(language, 'subtitle')} />
      {ROWS.map(([section, icon]) => (
        <Row
          key={section}
          icon={icon}
          label={buyerText(language, section)}
          title={profileText(language, section)}
          hint={profileText(language, `${section}Hint`)}
          onPress={() => onOpen(section)}
        />
      ))}
      {languageControl && (
        <View style={styles.row}>
          <OrvaIcon name="languages" />
          <OrvaText style={[kitStyles.text, styles.words]}>
            {[presentationText(language, 'language'), languageNames[language]].join(' · ')}
          </OrvaText>
          {cloneElement(languageControl, { iconOnly: true })}
        </View>
      )}
      {onAccess && (
        <Row icon="lock-keyhole" title={accessLabel || completionText(language, 'access')} onPress={onAccess} />
      )}
    </>
  );
}

type RowProps = {
  icon: ComponentProps<typeof OrvaIcon>['name'];
  title: string;
  label?: string;
  hint?: string;
  onPress: () => void;
};

function Row({ icon, title, label = title, hint, onPress }: RowProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      accessibilityHint={hint}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <OrvaIcon name={icon} />
      <View style={styles.words}>
        <OrvaText style={kitStyles.text}>{title}</OrvaText>
        {hint ? <OrvaText style={kitStyles.muted}>{hint}</OrvaText> : null}
      </View>
      <OrvaIcon name="chevron-right" size={20} color={orvaColors.muted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 64,
    marginBottom: 8,
    paddingVertical: 8,
    paddingHorizontal: 14,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  words: { flex: 1 },
  pressed: { opacity: 0.7 },
});
