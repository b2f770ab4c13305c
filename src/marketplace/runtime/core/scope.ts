import { z } from 'zod';

export const KELVO_CONTEXTS = ['BUYER', 'SELLER', 'COURIER', 'ZEMRA'] as const;
export type KelvoContext = (typeof KELVO_CONTEXTS)[number];

export const isWorkContext = (context: string): boolean => context === 'COURIER' || context === 'ZEMRA';

/** Whose data, in which context. `authGeneration` counts sign-ins: a renewed token leaves it as it is. */
export type KelvoScope = {
  actor: string;
  authGeneration: number;
  context: KelvoContext;
  country?: string;
  market?: string;
  business?: string;
};

/** What an operation notes at its start, and proves again after every wait. */
export type KelvoGuardSnapshot = { epoch: number; scope: KelvoScope };

export type QueryRecord = Readonly<Record<string, string | number | boolean | null | undefined>>;

export const pendingIntent = z.object({
  key: z.string().min(1),
  method: z.enum(['POST', 'PUT']),
  path: z.string().startsWith('/'),
  body: z.unknown().optional(),
  file: z.object({ uri: z.string(), name: z.string(), type: z.string() }).optional(),
  /** "UNKNOWN" once a send has ended without a definite answer. */
  state: z.enum(['PENDING', 'UNKNOWN']),
  scope: z.object({ actor: z.string(), context: z.string() }).optional(),
});

/** The one write of a person whose outcome isn't settled. It outlives restarts and sign-outs. */
export type KelvoPendingIntent = z.infer<typeof pendingIntent>;
export type LocalFile = NonNullable<KelvoPendingIntent['file']>;

/** The one write whose draft is kept on the phone beside it. */
export const PERSON_PROFILE_PATH = '/onboarding/profile';

/** What is known of it, and with that all that can be done about it. */
export type OpenWrite = {
  /** Turns false together with what became of the sending. */
  isSending: boolean;
  /** Counts the sendings. What was heard before the last one tells nothing of it. */
  count: number;
  /** The write, once its answer is lost; sent again, it stays. Without a key the journal can't be read, and may hold one. */
  lost: Partial<KelvoPendingIntent> | null;
  /** Why the last check can't settle it: the person may give it up. */
  verdict: string | null;
};

export const NO_OPEN_WRITE: OpenWrite = { isSending: false, count: 0, lost: null, verdict: null };
