/*
 * Lays out a work page as a header, the content in a `Frame`, and a footer. The page opens a
 * surface for primary actions and passes its context down; a `WorkPrimaryAction` in the content
 * hands its button up through it, and the page draws that button in the footer. The busy, inactive
 * and pending states arrive with the frame's props and govern the footer as well.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { businessCopy } from '../../copy/business_copy';
import { Frame, type FrameProps } from '../../frame/frame';
import type { HeaderProps } from '../control_props';
import { WorkNav, type WorkNavItem } from '../work/work_nav';
import { workPageStyles, workStyles } from '../work/work_styles';
import { useWorkPrimarySurface, WorkPrimaryControl, WorkPrimarySurfaceContext } from './work_primary_action';

export type WorkTab = 'work' | 'observations' | 'history' | 'account' | 'settings';

const WORK = { id: 'work', label: 'work', icon: 'clipboard-check' } as const;
const HISTORY = { id: 'history', label: 'history', icon: 'history' } as const;
/**
 * Id and label differ: the tab reads 'profile', while `selected` and `onSelect` deal in
 * 'settings'.
 */
const PROFILE = { id: 'settings', label: 'profile', icon: 'user-round' } as const;
const COURIER_TABS: WorkNavItem<WorkTab>[] = [
  WORK,
  HISTORY,
  { id: 'account', label: 'account', icon: 'wallet' },
  PROFILE,
];
const SHOPPER_TABS: WorkNavItem<WorkTab>[] = [
  WORK,
  { id: 'observations', label: 'observations', icon: 'leaf' },
  HISTORY,
  PROFILE,
];

/**
 * `header` and `footer` are left out because the page builds both itself.
 */
type WorkPageProps = Omit<FrameProps, 'header' | 'footer'> & {
  language?: AppLanguage;
  role?: string;
  selected?: WorkTab;
  /** Without it there is no tab bar. */
  onSelect?: (tab: WorkTab) => void;
  subtitle?: string;
  /** Stands in the footer while no `WorkPrimaryAction` does. */
  primary?: ReactNode;
  allowPrimary?: boolean;
  /**
   * Replaces the identity that the page would otherwise build from the read identity, tab and
   * title.
   */
  presentationIdentity?: string;
};

/** A courier's or market shopper's page: its one primary action stands fixed above the role's tabs. */
export function WorkPage({
  language = 'en',
  role = 'ZEMRA',
  selected = 'work',
  onSelect,
  subtitle,
  primary,
  allowPrimary = true,
  presentationIdentity,
  ...frame
}: WorkPageProps) {
  // Read from `frame` without being removed, so `Frame` still receives them through the spread.
  const { title, back, toolbar, readIdentity, inactive, busy, pending } = frame;
  // JSON keeps the parts of the identity apart and writes an undefined one as null: tab 'work'
  // titled 'Check' without a read identity gives `[null,"work","Check"]`. `pending` switches the
  // surface off but, unlike `busy` and `inactive`, leaves the tabs usable.
  const { context, presentation } = useWorkPrimarySurface(
    presentationIdentity ?? JSON.stringify([readIdentity, selected, title]),
    allowPrimary && !inactive && !busy && !pending,
  );
  // An action handed up from the content wins over `primary`; a presentation without an action
  // falls back to it. With neither, the footer also drops the padded box around the button.
  const action = presentation?.action ? <WorkPrimaryControl action={presentation.action} /> : primary;
  return (
    <WorkPrimarySurfaceContext value={context}>
      <Frame
        {...frame}
        header={<WorkPageHeader language={language} title={title} subtitle={subtitle} back={back} toolbar={toolbar} />}
        footer={
          <>
            {action ? <View style={workPageStyles.primary}>{action}</View> : null}
            {onSelect && (
              <WorkNav
                language={language}
                selected={selected}
                items={role === 'COURIER' ? COURIER_TABS : SHOPPER_TABS}
                onSelect={onSelect}
                disabled={inactive || busy}
              />
            )}
          </>
        }
      />
    </WorkPrimarySurfaceContext>
  );
}

export function WorkPageHeader({
  title,
  subtitle,
  back,
  toolbar,
  language = 'en',
}: HeaderProps & { subtitle?: string; language?: AppLanguage }) {
  // The toolbar is placed absolutely and takes no room in the row, so the words keep clear of it
  // with a right padding of 48. That covers a toolbar up to 48 wide; a wider one would need more.
  return (
    <View style={workPageStyles.header}>
      {back && (
        <Pressable
          role="button"
          aria-label={businessCopy(language, 'back')}
          hitSlop={10}
          onPress={() => back()}
          style={workPageStyles.back}
        >
          <OrvaIcon name="arrow-left" />
        </Pressable>
      )}
      <View style={[workStyles.filling, styles.words, Boolean(toolbar) && styles.besideToolbar]}>
        <OrvaText role="heading" maxFontSizeMultiplier={1.3} style={workPageStyles.title}>
          {title}
        </OrvaText>
        {subtitle ? <OrvaText style={workPageStyles.subtitle}>{subtitle}</OrvaText> : null}
      </View>
      {toolbar ? <View style={styles.toolbar}>{toolbar}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  // Puts the title's first line level with the arrow.
  words: { paddingTop: 5 },
  besideToolbar: { paddingRight: 48 },
  toolbar: { position: 'absolute', top: 16, right: 20 },
});
