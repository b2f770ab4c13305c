/*
 * Cuts off overflowing content with React Native's own `hidden`.
 */
import type { Clipping } from './clipping.types';

export const clipping: Clipping = { overflow: 'hidden' };
