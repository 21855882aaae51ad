import { defineConfig } from 'vite';

export default defineConfig({
  root: 'www',
  // Relative addresses, so that the built app also runs from a phone's file system.
  base: './',
  publicDir: false,
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: 'es2022',
  },
});
