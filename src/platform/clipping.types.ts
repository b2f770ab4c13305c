import type { ViewStyle } from 'react-native';

/** The style of a view that cuts off what reaches beyond it, and that nothing can scroll there. */
export type Clipping = Pick<ViewStyle, 'overflow'>;
