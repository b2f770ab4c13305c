/*
 * Sends one HTTP request for a test and resolves with its answer whatever the status, so a 409 is
 * a result and not an exception; errors of the connection or of the reply stream reject.
 */
import { type IncomingHttpHeaders, request } from 'node:http';

// biome-ignore lint/suspicious/noExplicitAny: tests look into answers of every shape.
export type Answer = { status: number; headers: IncomingHttpHeaders; body: any };

export type Call = { body?: unknown; headers?: Record<string, string>; token?: string };

/** One plain request over a real connection; the phone's own `fetch` is a stand-in in unit tests. */
export function callService(origin: string, method: string, path: string, call: Call = {}): Promise<Answer> {
  const { body, headers = {}, token } = call;
  // Only `undefined` sends no body: `null` goes out as the JSON text "null", with its content
  // type.
  const text = body === undefined ? undefined : JSON.stringify(body);
  return new Promise((resolve, reject) => {
    // `agent: false` gives the call a connection of its own, and the caller's headers come last so
    // that they can replace the two set here.
    const sent = request(
      `${origin}${path}`,
      {
        method,
        agent: false,
        headers: {
          ...(text !== undefined && { 'content-type': 'application/json' }),
          ...(token && { authorization: `Bearer ${token}` }),
          ...headers,
        },
      },
      (reply) => {
        const chunks: Buffer[] = [];
        reply.on('data', (chunk: Buffer) => chunks.push(chunk));
        reply.on('error', reject);
        reply.on('end', () => {
          // Joined before decoding, since a letter of several bytes may be split between two
          // chunks.
          const answer = Buffer.concat(chunks).toString();
          const isJson = reply.headers['content-type']?.includes('json');
          resolve({
            status: reply.statusCode ?? 0,
            headers: reply.headers,
            body: isJson ? JSON.parse(answer) : answer,
          });
        });
      },
    );
    sent.on('error', reject);
    sent.end(text);
  });
}
