import { importSource } from './import-source.mjs';

/** Gives a promise, which Vite takes too: configurations that are loaded with `require` can't wait for a module. */
export async function compileComponents(project) {
  const plugin = await importSource(new URL('vite-plugin.ts', import.meta.url));
  return plugin.compileComponents(project);
}
