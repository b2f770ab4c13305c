const SHORTEST = 4;
const LONGEST = 15;

/** What the server takes for space, which is more than `trim` does. */
const ONLY_SPACES = /^[\t\n\v\f\r \u0085\u00a0\u1680\u2000-\u200a\u2028\u2029\u202f\u205f\u3000\ufeff]*$/;

const isWhitespaceOnlyPassword = (password: string): boolean => ONLY_SPACES.test(password);

/** The rule for a new password. An emoji counts as one character. */
export function isNewPasswordAllowed(password: string): boolean {
  const length = [...password].length;
  return length >= SHORTEST && length <= LONGEST && !isWhitespaceOnlyPassword(password);
}
