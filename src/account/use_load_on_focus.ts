import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { useLanguagePreference } from '../localisation/language_preference';

/** Loads whenever the screen gains focus, and when the language changes while it has it. */
export function useLoadOnFocus(load: () => unknown): void {
  const { language } = useLanguagePreference();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the server words its replies in the passenger's language.
  useFocusEffect(useCallback(() => void load(), [load, language]));
}
