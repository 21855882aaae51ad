import type { BrowserCommand } from 'vitest/node';
import { startPlantServer } from '../server';

declare module 'vitest/browser' {
  interface BrowserCommands {
    /** Starts a plant server and gives its address. */
    startPlant(): Promise<string>;
  }
}

/** Each test file of the app signs in to a plant of its own, which it may change and make fail. */
export const startPlant: BrowserCommand = async ({ project }) => {
  const { url, close } = await startPlantServer();
  project.vitest.onClose(close);
  return url;
};
