const ZERO_WIDTH = /[\u200B-\u200D\uFEFF]/g;

export const genericStreetWords: readonly string[] = [
  ...['street', 'road', 'avenue', 'ave', 'drive', 'dr', 'boulevard', 'blvd', 'lane', 'ln'],
  ...['улица', 'ул', 'кӯча', 'куча', 'кӯчаи', 'кучаи'],
];
const generic = new Set(genericStreetWords);

/** One spelling for what looks the same on the screen. */
export function cleanWhiteSpace(text: string): string {
  return text.normalize('NFKC').replace(ZERO_WIDTH, '').replace(/\s+/g, ' ');
}

const isGeneric = (name: string) => generic.has(name.toLowerCase());

/** The first name that says more than "street"; a generic word in front of a proper name belongs to it. */
export function pickBestStreetName(candidate: unknown): string | null {
  const names = (Array.isArray(candidate) ? candidate : [candidate])
    .map((name) => (typeof name === 'string' || typeof name === 'number' ? cleanWhiteSpace(String(name)) : ''))
    .map((name) => name.replace(/[.,;:]+$/, '').trim())
    .filter((name) => name !== '');
  const [first, second] = names;
  if (first && second && isGeneric(first) && !isGeneric(second)) return `${first} ${second}`;
  return names.find((name) => !isGeneric(name)) ?? null;
}
