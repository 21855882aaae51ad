import { defineConfig } from 'vitest/config';
import { compileComponents } from './component-compiler/vite-plugin.ts';
import { inChromium, optimizeDeps } from './vitest.browser.ts';

export default defineConfig({
  optimizeDeps,
  plugins: [compileComponents()],
  test: {
    include: ['{libs,vdom-pack}/**/bench/*.bench.{ts,tsx}'],
    // One after the other, or they measure each other.
    fileParallelism: false,
    testTimeout: 120_000,
    browser: inChromium(),
  },
});
