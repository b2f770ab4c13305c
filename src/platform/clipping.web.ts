import type { Clipping } from './clipping.types';

/** A page still scrolls a "hidden" overflow to whatever gets the focus. React Native's types don't know "clip". */
export const clipping = { overflow: 'clip' as string } as Clipping;
