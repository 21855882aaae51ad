// The start for the vite.config.ts of an application.
import path from 'node:path';
import { BundlerRequireFixupPlugin } from 'bundler-tools/vite-plugin';
import { compileComponents } from 'component-compiler/vite-plugin';
import { defineConfig } from 'vite';

export default defineConfig({
  plugins: [
    // Describes the application's own virtual-DOM components to their elements.
    compileComponents(),
    // Packs the views and view models in this folder, which the application registers with "virtual:page-modules".
    BundlerRequireFixupPlugin({ root: path.join(import.meta.dirname, 'src/pages') }),
  ],
});
