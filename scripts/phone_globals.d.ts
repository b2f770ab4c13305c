// What Hermes, React Native and Expo's runtime provide beyond the globals that React Native declares itself.
// Before adding a name, find where one of the three installs it.
declare function atob(text: string): string;
declare function btoa(text: string): string;
declare function queueMicrotask(task: () => void): void;
declare function structuredClone<T>(value: T): T;
declare function requestIdleCallback(task: () => void, options?: { timeout?: number }): number;
declare function cancelIdleCallback(handle: number): void;
declare const performance: { now(): number };

declare class TextEncoder {
  encode(text?: string): Uint8Array<ArrayBuffer>;
}

/** UTF-8 only. */
declare class TextDecoder {
  constructor(encoding?: 'utf-8', options?: { fatal?: boolean });
  decode(bytes?: Uint8Array | ArrayBuffer, options?: { stream?: boolean }): string;
}

// TypeScript's own declarations of these bring the parts of Intl along that Hermes lacks.
interface BigInt {
  toString(radix?: number): string;
}
// biome-ignore lint/suspicious/noShadowRestrictedNames: it is that global.
declare function BigInt(value: bigint | boolean | number | string): bigint;

interface String {
  matchAll(pattern: RegExp): RegExpStringIterator<RegExpExecArray>;
}
