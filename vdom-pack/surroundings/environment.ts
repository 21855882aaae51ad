import { type ComponentChildren, createContext, h } from 'preact';
import { useContext } from 'preact/hooks';

/**
 * The texts of one bundle: a function for each message key, which fills in the message's parameters. Numbers and dates
 * are written as the bundle's locale does.
 */
export type TranslationBundle = Record<
  string,
  (parameters?: Record<string, string | number | Date>) => string
>;

export interface User {
  locale?: string;
  /** "rtl" for right-to-left reading; anything else means left to right. */
  direction?: string;
}

/** What components know of their surroundings. Any member may be absent. */
export interface Environment {
  theme?: string;
  colorScheme?: string;
  scale?: string;
  user?: User;
  /** The loaded bundles by bundle id. Shared by nested elements, which add the bundles that they lack. */
  translations?: Record<string, TranslationBundle>;
}

export const EnvironmentContext = createContext<Environment>({});

/** Puts an environment at the root of a component tree. */
export function RootEnvironmentProvider(props: { environment: Environment; children?: ComponentChildren }) {
  return h(EnvironmentContext.Provider, { value: props.environment, children: props.children });
}

export function useTheme(): string | undefined {
  return useContext(EnvironmentContext).theme;
}

export function useColorScheme(): string | undefined {
  return useContext(EnvironmentContext).colorScheme;
}

export function useScale(): string | undefined {
  return useContext(EnvironmentContext).scale;
}

export function useUser(): User | undefined {
  return useContext(EnvironmentContext).user;
}

/** Whether the user reads from right to left. */
export function useIsRtl(): boolean {
  return useUser()?.direction === 'rtl';
}

/** The locale in which texts that no translation covers are written. */
export function getLocale(): string {
  return 'en';
}
