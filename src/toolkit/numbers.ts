export const clamp = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value));

/** The value at a share `t` of the way from `a` to `b`. */
export const lerp = (a: number, b: number, t: number): number => a + (b - a) * t;
