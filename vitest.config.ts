import { defineConfig } from 'vitest/config';
import { compileComponents } from './component-compiler/vite-plugin.ts';
import { startPlant } from './plant-server/test/start-plant.ts';
import { pageModules } from './vite.plugins.ts';
import { inChromium, optimizeDeps } from './vitest.browser.ts';

const browserTests = '{libs,vdom-pack}/**/test/*.test.{ts,tsx}';
const pageTests = '{libs,vdom-pack}/**/test/*.page.test.{ts,tsx}';

export default defineConfig({
  test: {
    // Milliseconds. On a busy machine the browsers need longer to start than the minute that they have by default.
    browser: { connectTimeout: 240_000 },
    projects: [
      {
        // Components share a page here, as they do in an application.
        optimizeDeps,
        plugins: [compileComponents()],
        test: {
          name: 'toolkit',
          include: [browserTests],
          exclude: [pageTests],
          setupFiles: ['./libs/zq/test/online.ts', './libs/zq/test/setup.ts'],
          // In milliseconds. Only what fails takes so long, and what a busy machine runs.
          testTimeout: 240_000,
          // The first file has the pointer taken away while other pages still load the toolkit.
          hookTimeout: 240_000,
          expect: { poll: { timeout: 10_000 } },
          isolate: false,
          browser: inChromium(),
        },
      },
      {
        // What happens while a module loads, or what changes the page for good, needs a page of its own. Loading the
        // toolkit anew for each takes seconds, and far longer on a busy machine.
        optimizeDeps,
        plugins: [compileComponents()],
        test: {
          name: 'page',
          include: [pageTests],
          setupFiles: ['./libs/zq/test/online.ts', './libs/zq/test/patience.ts'],
          testTimeout: 240_000,
          browser: inChromium(),
        },
      },
      {
        // The app signs in to a real server. Each file starts it anew, and loads most of the toolkit.
        optimizeDeps,
        plugins: [compileComponents(), pageModules],
        test: {
          name: 'app',
          include: ['www/test/*.test.ts'],
          setupFiles: ['./libs/zq/test/online.ts', './libs/zq/test/patience.ts'],
          // In milliseconds. Only what fails takes so long, and the start of the app on a busy machine.
          testTimeout: 240_000,
          hookTimeout: 240_000,
          browser: { ...inChromium(), commands: { startPlant } },
        },
      },
      {
        test: {
          name: 'node',
          include: [
            '{plant-server,scripts,icu-l10n,component-compiler,bundler-tools,doc-publisher}/**/test/*.test.{ts,tsx}',
          ],
          environment: 'node',
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
