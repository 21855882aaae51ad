/*
 * Loads the publisher from its TypeScript source and passes on publish.
 */
import { importSource } from '../component-compiler/import-source.mjs';

export const { publish } = await importSource(new URL('publish.ts', import.meta.url));
