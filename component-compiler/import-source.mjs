import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/** Imports a module of these tools by its address. Node itself loads no TypeScript from packages. */
export async function importSource(address) {
  const { module } = await runnerImport(fileURLToPath(address), { configFile: false });
  return module;
}
