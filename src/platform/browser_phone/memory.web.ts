const prefix = 'simulated_phone.';
const withoutBrowser = new Map<string, string>();

function storage(): Storage | null {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
}

/** What a phone itself remembers over a restart of the app: permissions, its place, its push token. */
export const simulatedMemory = {
  read<T>(name: string): T | null {
    const text = storage()?.getItem(prefix + name) ?? withoutBrowser.get(name);
    if (text === undefined) return null;
    try {
      return JSON.parse(text) as T;
    } catch {
      return null;
    }
  },
  write(name: string, value: unknown): void {
    const text = JSON.stringify(value);
    const kept = storage();
    if (kept) kept.setItem(prefix + name, text);
    else withoutBrowser.set(name, text);
  },
  clear(): void {
    withoutBrowser.clear();
    const kept = storage();
    if (!kept) return;
    for (const key of Object.keys(kept)) if (key.startsWith(prefix)) kept.removeItem(key);
  },
};
