import { useLayoutEffect, useRef } from 'react';
import { Text } from 'react-native';
import type { FittingTextProps } from './fitting_text.types';

function shrinkToWidth(element: HTMLElement, smallest: number): void {
  const { style } = element;
  style.removeProperty('font-size');
  // A cut text would measure as wide as its box. `scrollWidth` rounds, which hides the last half point.
  style.textOverflow = 'clip';
  const letters = document.createRange();
  letters.selectNodeContents(element);
  const part = element.clientWidth / letters.getBoundingClientRect().width;
  style.removeProperty('text-overflow');
  if (!(part < 1)) return;
  const size = Number.parseFloat(getComputedStyle(element).fontSize);
  style.fontSize = `${size * Math.max(smallest, part * 0.99)}px`;
}

/** Where lines break can't be foreseen, so the sizes are tried. */
function shrinkToLines(element: HTMLElement, smallest: number): void {
  element.style.removeProperty('font-size');
  const size = Number.parseFloat(getComputedStyle(element).fontSize);
  const isCut = () => element.scrollHeight > element.clientHeight + size / 4;
  for (let tried = size - 1; tried >= size * smallest && isCut(); tried--) element.style.fontSize = `${tried}px`;
}

/** The browser's text doesn't shrink by itself. Its font size must come from `StyleSheet.create`. */
export function FittingText({ smallest, lines = 1, ...text }: FittingTextProps) {
  const shrink = lines > 1 ? shrinkToLines : shrinkToWidth;
  const shown = useRef<Text>(null);
  useLayoutEffect(() => {
    const element = shown.current as unknown as HTMLElement | null;
    if (typeof ResizeObserver === 'undefined' || !element) return;
    const observer = new ResizeObserver(() => shrink(element, smallest));
    observer.observe(element);
    return () => observer.disconnect();
  }, [shrink, smallest]);
  // Another text in a box of the same size is no resize.
  useLayoutEffect(() => {
    const element = shown.current as unknown as HTMLElement | null;
    if (element?.clientWidth) shrink(element, smallest);
  });
  return <Text {...text} ref={shown} numberOfLines={lines} />;
}
