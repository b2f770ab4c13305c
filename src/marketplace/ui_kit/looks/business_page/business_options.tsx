import { createContext, type ReactNode, useContext } from 'react';
import { Button } from '../../controls/button';
import { Folded } from '../folded';

export const BusinessOptionsContext = createContext<{ open: boolean; show: () => void } | null>(null);

/** Null outside a managed frame. */
export const useBusinessOptions = () => useContext(BusinessOptionsContext);

/** Content that a managed frame shows only while its options are unfolded. */
export function BusinessAdvanced({ active = true, children }: { active?: boolean; children?: ReactNode }) {
  const options = useBusinessOptions();
  return options ? <Folded open={options.open || !active}>{children}</Folded> : children;
}

export function BusinessOptionsAction({ title, disabled = false }: { title: string; disabled?: boolean }) {
  const options = useBusinessOptions();
  return <Button title={title} disabled={disabled || !options} onPress={options?.show} />;
}
