import { useCallback, useEffect, useRef, useState } from 'react';
import { secureStore } from '../platform/secure_store';
import { createQueue } from '../toolkit/turns';
import { commerceLanguages } from './commerce_coverage';
import { useCommerceRegion } from './commerce_region';
import type { AppLanguage } from './languages';

type CommerceLanguage = {
  /** The marketplace's language in the region's country; null leaves the choice to the app's own preference. */
  language: AppLanguage | null;
  allowed: readonly AppLanguage[];
  setLanguage: (code: AppLanguage) => Promise<void>;
};

const inTurn = createQueue();

export function useCommerceLanguage(): CommerceLanguage {
  const { enabled, country, namespace } = useCommerceRegion();
  const allowed = commerceLanguages(enabled ? country : null);
  const key = namespace && country ? `${namespace}_commerce_language_${country}` : null;

  const [remembered, setRemembered] = useState<{ key: string; language: AppLanguage } | null>(null);
  const keyInForce = useRef<string | null>(null);
  const generation = useRef(0);

  useEffect(() => {
    keyInForce.current = key;
    const turn = ++generation.current;
    if (key && allowed.length > 0) {
      secureStore.getItem(key).then(
        (stored) => {
          const language = allowed.find((code) => code === stored);
          if (language && generation.current === turn) setRemembered({ key, language });
        },
        () => undefined,
      );
    }
    return () => {
      keyInForce.current = null;
      generation.current += 1;
    };
  }, [key, allowed]);

  const setLanguage = useCallback(
    async (code: AppLanguage) => {
      if (!key || keyInForce.current !== key || !allowed.includes(code)) throw new Error('LANGUAGE_CHANGE_UNAVAILABLE');
      const turn = ++generation.current;
      await inTurn(() => secureStore.setItem(key, code));
      if (generation.current === turn) setRemembered({ key, language: code });
    },
    [key, allowed],
  );

  const chosen = remembered?.key === key ? remembered?.language : undefined;
  return { language: chosen ?? allowed[0] ?? null, allowed, setLanguage };
}
