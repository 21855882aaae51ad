import { createContext } from 'preact';
import { useContext } from 'preact/hooks';

/** The variant of the form fields below that choose none themselves. */
export const FormVariantContext = createContext('default');

export function useFormVariantContext(): string {
  return useContext(FormVariantContext);
}
