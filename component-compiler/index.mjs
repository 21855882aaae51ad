/*
 * Loads the TypeScript entry through Vite's runner and re-exports its `compile`.
 */
import { importSource } from './import-source.mjs';

export const { compile } = await importSource(new URL('index.ts', import.meta.url));
