export type ContractFailure = Error & { response: { status: 502; data: { detail: { code: string } } } };

/** A fault that the client itself finds in a reply, in the form of a server failure, so that readers need one path. */
export function contractFailure(code: string): ContractFailure {
  return Object.assign(new Error(code), { response: { status: 502 as const, data: { detail: { code } } } });
}
