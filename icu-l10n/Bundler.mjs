/*
 * Loads Bundler.ts through importSource, so that plain JavaScript can import its functions.
 */
import { importSource } from '../component-compiler/import-source.mjs';

export const { build, getBundle, isNlsDir, transpile, traverse, wrapInModule } = await importSource(
  new URL('Bundler.ts', import.meta.url),
);
