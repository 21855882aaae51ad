import { BundlerRequireFixupPlugin } from './bundler-tools/vite-plugin.ts';

/** The screens of the app, and the headers that stand above them, which their states name. */
export const pageModules = BundlerRequireFixupPlugin({
  viewModel: { root: 'www/modules', match: '^./[^/]+/[^/]+$', addExtension: '.ts' },
  view: [
    { root: 'www/modules', match: '\\.html$' },
    { root: 'www', match: '^./components/headers/.*\\.html$' },
  ],
});
