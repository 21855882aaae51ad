import type { Plugin } from 'vite';

/**
 * The binding library finds the global object by `eval`, which pages with a strict content security policy refuse.
 * The development server needs the plugin where it bundles libraries.
 */
export const knockoutWithoutEval: Plugin = {
  name: 'knockout-without-eval',
  transform: {
    filter: { id: /\/knockout\/build\// },
    handler: (code) => code.replace(/\(0, ?eval\)\((['"])this\1\)/, 'globalThis'),
  },
};
