/**
 * The phone's secrets as expo-secure-store and Android keep them. A change counts in memory at once; the commit behind it
 * brings all that is owed to the disk, if there is room. Nobody hears that a written value found none, while a deletion
 * throws.
 */
export function androidSecrets(held = new Map<string, string>()) {
  const disk = { isFull: false };
  let kept = new Map(held);
  let isOwed = false;
  function commit(isChange: boolean): boolean {
    isOwed ||= isChange;
    if (isOwed && disk.isFull) return false;
    kept = new Map(held);
    isOwed = false;
    return true;
  }
  return {
    disk,
    getItem: async (key: string): Promise<string | null> => held.get(key) ?? null,
    async setItem(key: string, text: string): Promise<void> {
      held.set(key, text);
      commit(true);
    },
    async deleteItem(key: string): Promise<void> {
      if (!commit(held.delete(key))) throw new Error('Could not delete the item from SecureStore');
    },
    /** What a new process reads. */
    endProcess(): void {
      held.clear();
      for (const [key, text] of kept) held.set(key, text);
      isOwed = false;
    },
  };
}
