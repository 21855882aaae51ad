import { defineConfig } from 'vite';
import { compileComponents } from './component-compiler/vite-plugin.ts';
import { knockoutWithoutEval, pageModules } from './vite.plugins.ts';

export default defineConfig({
  root: 'www',
  // Relative addresses, so that the built app also runs from a phone's file system.
  base: './',
  publicDir: false,
  plugins: [compileComponents(), pageModules, knockoutWithoutEval],
  optimizeDeps: { rolldownOptions: { plugins: [knockoutWithoutEval] } },
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: 'es2022',
  },
});
