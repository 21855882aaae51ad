import { type ComponentChildren, createContext, h } from 'preact';

/**
 * The texts of one bundle: a function for each message key, which fills in the message's parameters. Numbers and dates
 * are written as the bundle's locale does.
 */
export type TranslationBundle = Record<
  string,
  (parameters?: Record<string, string | number | Date>) => string
>;

/** What components know of their surroundings. Any member may be absent. */
export interface Environment {
  theme?: string;
  colorScheme?: string;
  scale?: string;
  /** `direction` is "rtl" for right-to-left reading; anything else means left to right. */
  user?: { locale?: string; direction?: string };
  /** The loaded bundles by bundle id. Shared by nested elements, which add the bundles that they lack. */
  translations?: Record<string, TranslationBundle>;
}

export const EnvironmentContext = createContext<Environment>({});

/** Puts an environment at the root of a component tree. */
export function RootEnvironmentProvider(props: { environment: Environment; children?: ComponentChildren }) {
  return h(EnvironmentContext.Provider, { value: props.environment, children: props.children });
}
