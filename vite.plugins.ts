import type { Plugin } from 'vite';
import { BundlerRequireFixupPlugin } from './bundler-tools/vite-plugin.ts';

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

/** The screens of the app, and the headers that stand above them, which their states name. */
export const pageModules = BundlerRequireFixupPlugin({
  viewModel: { root: 'www/modules', match: '^./[^/]+/[^/]+$', addExtension: '.ts' },
  view: [
    { root: 'www/modules', match: '\\.html$' },
    { root: 'www', match: '^./components/headers/.*\\.html$' },
  ],
});
