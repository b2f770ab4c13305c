import type { TextProps } from 'react-native';

/** A text on one line, or on so many `lines`, whose letters shrink, to no less than this part of their size, until it fits. */
export type FittingTextProps = Omit<TextProps, 'numberOfLines'> & { smallest: number; lines?: number };
