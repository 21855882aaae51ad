import { defineConfig } from 'vite';
import { compileComponents } from './component-compiler/vite-plugin.ts';
import { pageModules } from './vite.plugins.ts';

/**
 * What the page needs until somebody can sign in comes in one file with all that it imports, for slow lines. `main.ts`
 * stays outside: it awaits the texts of a language, which import from that file and would wait for it for ever.
 */
const startModules = /[\\/]www[\\/]modules[\\/](login|navigation)[\\/]|[\\/]zqbindings\.ts/;

export default defineConfig({
  root: 'www',
  // Relative addresses, so that the built app also runs from a phone's file system.
  base: './',
  publicDir: false,
  plugins: [compileComponents(), pageModules],
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: 'es2022',
    rolldownOptions: {
      output: { codeSplitting: { groups: [{ name: 'start', test: startModules }] } },
    },
  },
});
