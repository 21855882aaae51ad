import { defineConfig } from 'vitest/config';
import { inChromium, optimizeDeps } from './vitest.browser.ts';

export default defineConfig({
  optimizeDeps,
  test: {
    include: ['libs/**/bench/*.bench.ts'],
    // One after the other, or they measure each other.
    fileParallelism: false,
    testTimeout: 120_000,
    browser: inChromium(),
  },
});
