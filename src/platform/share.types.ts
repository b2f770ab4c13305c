/** Opens the system's share sheet; false when the person closed it without sharing. */
export type ShareText = (content: { message: string; title?: string; url?: string }) => Promise<boolean>;
