import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react';
import { marketplaceOrigin } from '../core_api/build_settings';
import { kelvoProfile } from '../core_api/edition_profile';
import { createHttpClient } from '../platform/http';
import { type CommerceRegionHint, validCommerceRegion } from './commerce_coverage';

type CommerceRegion = {
  /** The marketplace edition; the ride-hailing edition has no region. */
  enabled: boolean;
  namespace?: string;
  hint: CommerceRegionHint | null;
  /** The country whose shops a screen shows, else the one of the hint. */
  country: string | null;
  /** Names the country that a screen shows, until it calls the release that it gets back. */
  bindCountry: (owner: object, country: string | null | undefined) => () => void;
  /** A region that follows couriers and market shoppers hears here who works. Ours follows nobody. */
  bindWorkViewer?: (actor: string, generation: number) => void;
};

const HINT_WAIT_MS = 5000;

const web = createHttpClient({ headers: { Accept: 'application/json' } });

const CommerceRegionContext = createContext<CommerceRegion>({
  enabled: false,
  hint: null,
  country: null,
  bindCountry: () => () => {},
});

async function readRegionHint(signal: AbortSignal): Promise<CommerceRegionHint | null> {
  try {
    const { data } = await web.get<unknown>(`${marketplaceOrigin()}/api/context/`, { signal });
    return validCommerceRegion(data) ? data : null;
  } catch {
    return null;
  }
}

/** Undefined until the question is settled. */
function useRegionHint(enabled: boolean): CommerceRegionHint | null | undefined {
  const [hint, setHint] = useState<CommerceRegionHint | null>();
  useEffect(() => {
    if (!enabled) return;
    let live = true;
    const request = new AbortController();
    const timer = setTimeout(() => request.abort(), HINT_WAIT_MS);
    void readRegionHint(request.signal).then((answer) => {
      clearTimeout(timer);
      if (live) setHint(answer);
    });
    return () => {
      live = false;
      clearTimeout(timer);
      request.abort();
    };
  }, [enabled]);
  return enabled ? hint : null;
}

export function CommerceRegionProvider({ children }: { children: ReactNode }) {
  const namespace = kelvoProfile()?.storageNamespace;
  const enabled = namespace !== undefined;
  const hint = useRegionHint(enabled);
  const [binding, setBinding] = useState<{ owner: object; country: string } | null>(null);

  const bindCountry = useCallback<CommerceRegion['bindCountry']>((owner, country) => {
    if (!country) return () => {};
    setBinding({ owner, country });
    return () => setBinding((current) => (current?.owner === owner ? null : current));
  }, []);

  const country = binding?.country ?? hint?.country ?? null;
  const region = useMemo(
    () => ({ enabled, namespace, hint: hint ?? null, country, bindCountry }),
    [enabled, namespace, hint, country, bindCountry],
  );

  // The app itself shows that it loads.
  if (hint === undefined) return null;
  return <CommerceRegionContext value={region}>{children}</CommerceRegionContext>;
}

export function useCommerceRegion(): CommerceRegion {
  return useContext(CommerceRegionContext);
}

/** Makes the marketplace speak of this country while the screen is mounted; a new scope binds it anew. */
export function useCommerceBrowsingCountry(country: string | null | undefined, scope: string): void {
  const { bindCountry } = useCommerceRegion();
  useEffect(() => bindCountry({ scope }, country), [bindCountry, country, scope]);
}
