import type { Server } from 'node:http';

type BackEnd = { origin: string; server: Server | null };

/** Lets a listening server answer, until it closes, where the app of this test file expects its back end. */
export function answerAsBackEnd(server: Server): string {
  const { backEnd } = globalThis as unknown as { backEnd: BackEnd };
  backEnd.server = server;
  return backEnd.origin;
}
