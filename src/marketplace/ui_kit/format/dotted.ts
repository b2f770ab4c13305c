/** The parts that are there, with a dot between them. */
export const dotted = (...parts: Array<string | false | null | undefined>): string => parts.filter(Boolean).join(' · ');
