import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';
import type { BrowserCommand } from 'vitest/node';

declare module 'vitest/browser' {
  interface BrowserCommands {
    /** Starts a plant server and gives its address. */
    startPlant(): Promise<string>;
  }
}

const SERVER = fileURLToPath(new URL('../server.ts', import.meta.url));

/**
 * Each test file of the app signs in to a plant of its own, which it may change and make fail. By itself that changes
 * nothing, so that a test finds its records again however long it takes.
 */
export const startPlant: BrowserCommand = async ({ project }) => {
  // The configuration of the tests names this command, and can't load the server's modules by itself.
  const { module } = await runnerImport<typeof import('../server')>(SERVER, { configFile: false });
  const { url, close } = await module.startPlantServer({ standsStill: true });
  project.vitest.onClose(close);
  return url;
};
