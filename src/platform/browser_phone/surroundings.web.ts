import { Listeners } from './listeners.web';
import { simulatedMemory } from './memory.web';

let copied = '';

/** The phone's clipboard; the browser's own goes along where the page may use it. */
export const simulatedClipboard = {
  async write(text: string): Promise<void> {
    copied = text;
    await globalThis.navigator?.clipboard?.writeText(text).catch(() => {});
  },
  async read(): Promise<string> {
    const shared = await globalThis.navigator?.clipboard?.readText().catch(() => null);
    return shared ?? copied;
  },
};

const heights = new Listeners<number>();
let keyboardHeight = 0;

/** `show` lays a keyboard over the page, which keeps its size as an Android window does. */
export const simulatedKeyboard = {
  subscribe: heights.add,
  height: () => keyboardHeight,
  show(height = 300): void {
    keyboardHeight = height;
    heights.tell(height);
  },
  hide: (): void => simulatedKeyboard.show(0),
};

type Region = { languageTags: string[] };

/** The languages of the phone's settings; the browser's own until they are set. */
export const simulatedRegion = {
  get(): Region {
    const languages = globalThis.navigator?.languages ?? [];
    const languageTags = languages.length > 0 ? [...languages] : ['en-US'];
    return {
      languageTags,
      ...simulatedMemory.read<Partial<Region>>('region'),
    };
  },
  set(region: Partial<Region>): void {
    simulatedMemory.write('region', { ...simulatedMemory.read<Partial<Region>>('region'), ...region });
  },
};

/** What the app handed to other apps, newest last. */
export const handedOver = {
  links: [] as string[],
  shared: [] as { message: string; title?: string; url?: string }[],
};
