// Ways to group a page's controls. Outside the business look each draws its children as they are.
import {
  Children,
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Pressable, View } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { BusinessMenuContext, useBusinessVisual } from '../../../../visual_kit/shop/looks';
import { OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { VisibleActions } from '../../controls/visible_actions';
import { businessCopy, businessLabel, businessName } from '../../copy/business_copy';
import type { InBusiness } from '../by_look';
import type { ButtonProps } from '../control_props';
import { Folded } from '../folded';
import { businessStyles } from './business_styles';

/**
 * The context tells the BusinessButtons inside to drop their vertical margin and use smaller text.
 */
export function BusinessMenu({ children }: { children?: ReactNode }) {
  if (!useBusinessVisual()) return children;
  return (
    <BusinessMenuContext value>
      <VisibleActions contentContainerStyle={businessStyles.menu}>{children}</VisibleActions>
    </BusinessMenuContext>
  );
}

type GroupProps = {
  title: string;
  /** What the group is about: with another one it opens or closes as it did at first. */
  identity: string;
  /**
   * In BusinessChoices it takes the place of the chosen button's title; in BusinessDetails it is a
   * second line under the title.
   */
  summary?: string | null;
  children?: ReactNode;
};

/**
 * With `collapseUnselected` the list starts folded even if nothing is chosen. Without it an
 * unanswered choice starts open.
 */
type ChoicesProps = GroupProps & { collapseUnselected?: boolean };
type Choice = ReactElement<ButtonProps>;

/** Buttons folded behind the chosen one, which is `checked` or has `secondary` exactly false. */
export function BusinessChoices(group: ChoicesProps) {
  // Outside the look the buttons are drawn unfolded, with their own handlers.
  const look = useBusinessVisual();
  if (!look) return group.children;
  // The key remounts Choices when the group or the business changes, which forgets whether it was
  // opened. JSON keeps the pairs apart: "a" with "bc" can't equal "ab" with "c", as it would if
  // they were joined.
  return <Choices key={JSON.stringify([group.identity, look.identity])} {...group} look={look} />;
}

function Choices({ title, summary, collapseUnselected, children, look: { language } }: InBusiness<ChoicesProps>) {
  // `toArray` drops null and booleans and gives every element a key, which the signature below
  // relies on. Bare texts are filtered out. A fragment counts as one child, so the buttons have to
  // be passed directly or in arrays.
  const choices = Children.toArray(children).filter((child): child is Choice => isValidElement(child));
  // A non-empty summary wins. Otherwise the first chosen button gives the title, and `checked`
  // outranks `secondary`: `{ checked: false, secondary: false }` is not chosen.
  const shown = summary || choices.find(({ props }) => props.checked ?? props.secondary === false)?.props.title;
  // Null until the first press, so the default in `open` can still follow a selection that arrives
  // later. After a press the person's own choice holds.
  const [opened, setOpened] = useState<boolean | null>(null);
  const listId = useId();
  const open = opened ?? (!collapseUnselected && !shown);

  // Names the list by its keys and by which buttons are disabled. Titles and handlers are left
  // out, so a new text alone doesn't invalidate a press.
  const signature = JSON.stringify(choices.map(({ key, props }) => [key, props.disabled === true]));
  const drawn = useRef<string | null>(null);
  // A layout effect, so the ref names the new list as soon as it is committed. The cleanup sets
  // null, and a press that arrives after unmounting matches nothing.
  useLayoutEffect(() => {
    drawn.current = signature;
    return () => {
      drawn.current = null;
    };
  }, [signature]);
  // Drops a press meant for a list that is no longer drawn. Say a button was enabled when its
  // handler was made: the signature there holds false for it. Once it is disabled the ref holds
  // true, the two differ, and the late press does nothing. The list folds only after `onPress` has
  // run. A choice without a handler is returned as it is and doesn't fold the list.
  function guarded(choice: Choice): Choice {
    const { onPress, disabled } = choice.props;
    if (!onPress) return choice;
    return cloneElement(choice, {
      onPress: () => {
        if (disabled || drawn.current !== signature) return;
        onPress();
        setOpened(false);
      },
    });
  }

  // Has to stay below the hooks, since the number of choices may change between renders.
  if (choices.length === 0) {
    return <OrvaText style={businessStyles.notice}>{[title, businessCopy(language, 'UNKNOWN')].join(' · ')}</OrvaText>;
  }
  const label = businessLabel(title, language);
  const value = businessName(shown || businessCopy(language, 'choose'), language);
  return (
    <View>
      <Pressable
        role="combobox"
        aria-controls={open ? listId : undefined}
        aria-label={`${label}: ${value}`}
        aria-expanded={open}
        onPress={() => setOpened(!open)}
        style={businessStyles.choice}
      >
        <View style={businessStyles.filling}>
          {title !== shown && <OrvaText style={businessStyles.label}>{label}</OrvaText>}
          <OrvaText style={businessStyles.choiceText}>{value}</OrvaText>
        </View>
        <OrvaMaterialIcons name={open ? 'expand-less' : 'expand-more'} size={22} color={orvaColors.muted} />
      </Pressable>
      {open && <View id={listId}>{choices.map(guarded)}</View>}
    </View>
  );
}

/**
 * Unlike BusinessChoices it isn't remounted for another identity, so the hooks come before the
 * early return and the children keep their place in the tree.
 */
export function BusinessDetails({
  title,
  summary,
  identity,
  defaultExpanded = false,
  children,
}: GroupProps & { defaultExpanded?: boolean }) {
  const look = useBusinessVisual();
  // The press is stored with the key it was made for. If "a" was opened and the identity turns to
  // "b", the keys differ and `defaultExpanded` applies at once, with no effect to reset anything.
  // Back at "a" the press counts again, unless "b" was pressed meanwhile.
  const [pressed, setPressed] = useState<{ key: string; open: boolean } | null>(null);
  if (!look) return children;
  const key = JSON.stringify([identity, look.identity]);
  const open = pressed?.key === key ? pressed.open : defaultExpanded;
  return (
    <View>
      <Pressable
        role="button"
        aria-label={title}
        aria-expanded={open}
        onPress={() => setPressed({ key, open: !open })}
        style={businessStyles.choice}
      >
        <View style={businessStyles.filling}>
          <OrvaText style={businessStyles.choiceText}>{title}</OrvaText>
          {summary ? <OrvaText style={businessStyles.label}>{businessLabel(summary, look.language)}</OrvaText> : null}
        </View>
        <OrvaMaterialIcons name={open ? 'expand-less' : 'expand-more'} size={22} />
      </Pressable>
      <Folded open={open}>{children}</Folded>
    </View>
  );
}
