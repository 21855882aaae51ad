import { playwright } from '@vitest/browser-playwright';
import { knockoutWithoutEval } from './bundler-tools/vite-plugin.ts';

/**
 * Every library that a browser test can reach. One that Vite discovers only while tests run reloads the
 * page and fails them, and on a fresh clone that is each of them.
 */
const libraries = [
  '@floating-ui/dom',
  'jquery',
  'jquery-ui/ui/version.js',
  'jquery-ui/ui/widget.js',
  'jquery-ui/ui/data.js',
  'jquery-ui/ui/plugin.js',
  'jquery-ui/ui/position.js',
  'jquery-ui/ui/scroll-parent.js',
  'jquery-ui/ui/widgets/mouse.js',
  'jquery-ui/ui/widgets/draggable.js',
  'knockout',
  'preact',
  'preact/compat',
  'preact/hooks',
  'preact/jsx-runtime',
  'preact/jsx-dev-runtime',
  'hammerjs',
  'leaflet',
  'leaflet.markercluster',
  'dayjs',
  'dayjs/plugin/localizedFormat',
  'lz-string',
  'pouchdb-browser',
];

export const optimizeDeps = {
  include: libraries,
  rolldownOptions: { plugins: [knockoutWithoutEval] },
};

/**
 * A file that can't be read makes Vite cover the page with the error, and the clicks of all other tests would go
 * there.
 */
const hideErrorOverlay = `document.head.append(Object.assign(document.createElement('style'), {
  textContent: 'vite-error-overlay { display: none }',
}))`;

/** Made anew for each project, since Vitest writes the project's name into it. */
export const inChromium = () => ({
  enabled: true,
  headless: true,
  screenshotFailures: false,
  orchestratorScripts: [{ content: hideErrorOverlay }],
  provider: playwright({
    launchOptions: { executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium' },
  }),
  instances: [{ browser: 'chromium' as const }],
});
