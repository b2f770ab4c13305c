/*
 * Holds the building blocks that the wallet's cards share: a folding section, a list of text
 * lines, an entry with an amount, and a frame around an entry. Only the section touches the wallet
 * state, where it reads and sets which section is open. The others draw what they are given.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { TextKey } from '../../localisation/text_keys';
import { onFirstTap } from '../../platform/double_tap';
import { OrvaCard } from '../../visual_kit/card';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { useWallet, useWalletValue, type WalletSectionName } from './wallet_state';

/** A card that folds open; opening one closes the others. */
export function WalletSection({
  name,
  title,
  children,
}: {
  /**
   * Has to be unique among the sections on the page, as two with the same name would open and
   * close together.
   */
  name: WalletSectionName;
  title: string;
  children: ReactNode;
}) {
  const { t } = useLanguagePreference();
  const wallet = useWallet();
  // The state holds a single name, so storing this section's name there closes the one that was
  // open. Each section reduces it to a yes or no about itself.
  const isOpen = useWalletValue((s) => s.openSection === name);
  // The content is left out while the section is closed, not just hidden. Anything its children
  // keep in their own state is lost on closing.
  return (
    <OrvaCard style={isOpen && styles.open}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={onFirstTap(() => wallet.set({ openSection: isOpen ? null : name }))}
        style={styles.header}
      >
        <Text maxFontSizeMultiplier={1.3} style={[orvaText.title, styles.title]}>
          {title}
        </Text>
        <Text maxFontSizeMultiplier={1.3} style={orvaText.accent}>
          {t(isOpen ? 'bonus.hide' : 'bonus.show')}
        </Text>
      </Pressable>
      {isOpen && <View style={styles.content}>{children}</View>}
    </OrvaCard>
  );
}

/**
 * Returns the lines without a container, so the spacing between them is that of the parent they
 * are placed in.
 */
export function TextLines({ keys }: { keys: readonly TextKey[] }) {
  const { t } = useLanguagePreference();
  return keys.map((key, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the server may name a line twice.
    <Text key={index} style={orvaText.body}>
      {t(key)}
    </Text>
  ));
}

/** A title with its amount beside it, over those of the lines that there are. */
export function AmountEntry({
  title,
  amount,
  lines,
}: {
  title: string;
  /**
   * May be false or empty, which leaves the amount out. The check below gives null in that case,
   * because React Native doesn't accept bare text, not even an empty one, directly inside a View.
   */
  amount?: string | false;
  /**
   * Lets callers write a condition in front of a line. What is falsy is removed before joining, so
   * no blank lines appear.
   */
  lines: (string | false | null | undefined)[];
}) {
  return (
    <View style={styles.entry}>
      <View style={styles.top}>
        <Text style={[orvaText.title, styles.entryTitle]}>{title}</Text>
        {amount ? <Text style={orvaText.accent}>{amount}</Text> : null}
      </View>
      <Text style={orvaText.detail}>{lines.filter(Boolean).join('\n')}</Text>
    </View>
  );
}

/** Sets one entry of a section off from its surroundings. */
export const Inset = ({ children }: { children: ReactNode }) => <View style={styles.inset}>{children}</View>;

/**
 * The header has a minimum height and no fixed one, so enlarged text can make it grow. In an
 * entry, a long title may shrink, and an amount that doesn't fit beside it wraps onto the next
 * line.
 */
const styles = StyleSheet.create({
  open: { borderColor: orvaTheme.borderStrong, backgroundColor: '#16374A' },
  header: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  title: { flex: 1 },
  content: { gap: 10, paddingHorizontal: 16, paddingBottom: 16 },
  entry: { gap: 4 },
  top: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: 12,
  },
  entryTitle: { flexShrink: 1 },
  inset: { gap: 10, padding: 12, borderRadius: orvaTheme.radius.md, backgroundColor: orvaTheme.canvasElevated },
});
