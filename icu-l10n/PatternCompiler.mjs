/*
 * Loads PatternCompiler.ts through importSource, so that plain JavaScript can import the class.
 */
import { importSource } from '../component-compiler/import-source.mjs';

export const { PatternCompiler } = await importSource(new URL('PatternCompiler.ts', import.meta.url));
