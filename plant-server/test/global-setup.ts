import type { TestProject } from 'vitest/node';
import { startPlantServer } from '../server';

declare module 'vitest' {
  export interface ProvidedContext {
    /** The address of a plant server that the app's tests sign in to. */
    plantUrl: string;
  }
}

/** Runs a plant server beside the tests of the app, which run in the browser. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const server = await startPlantServer();
  project.provide('plantUrl', server.url);
  return server.close;
}
