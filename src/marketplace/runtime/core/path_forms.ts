const LOOSE_ID = '[0-9a-f-]{36}';
export const CANONICAL_ID = '[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}';

/** A path's identifiers by the names that the form gives them; null for a path of another form. */
export type PathForm = (path: string) => Record<string, string> | null;

function compile(id: string, forms: string[]): PathForm {
  const patterns = forms.map((form) => ({
    names: Array.from(form.matchAll(/\{(\w+)\}/g), ([, name = '']) => name),
    pattern: new RegExp(`^${form.replaceAll(/\((?!\?)/g, '(?:').replaceAll(/\{\w+\}/g, `(${id})`)}$`),
  }));
  return (path) => {
    for (const { names, pattern } of patterns) {
      const found = pattern.exec(path);
      if (found) return Object.fromEntries(names.map((name, index) => [name, found[index + 1] ?? '']));
    }
    return null;
  };
}

/** Forms are patterns of a whole path, in which "{name}" is 36 lower-case hexadecimal digits and dashes. */
export const pathForm = (...forms: string[]): PathForm => compile(LOOSE_ID, forms);

/** The same, but each identifier is a UUID in its canonical grouping. */
export const canonicalPathForm = (...forms: string[]): PathForm => compile(CANONICAL_ID, forms);

export const isLooseId = (text: string): boolean => new RegExp(`^${LOOSE_ID}$`).test(text);
export const canonicalId = new RegExp(`^${CANONICAL_ID}$`);
export const idInAnyCase = new RegExp(canonicalId, 'i');
