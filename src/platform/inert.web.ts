import type { InertWhen } from './inert.types';

export const inertWhen: InertWhen = (inert) => ({ 'aria-hidden': inert, inert });
