/** Fills the named {fields} of a text wherever they stand. A value is taken as it is, braces and all. */
export function fillText(text: string, values: Readonly<Record<string, string | number>>): string {
  return text.replace(/\{(\w+)\}/g, (field, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : field,
  );
}
