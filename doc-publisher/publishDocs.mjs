#!/usr/bin/env node
// Writes the documentation of the toolkit. Without arguments it tells which ones it takes.
import { importSource } from '../component-compiler/import-source.mjs';

const { run } = await importSource(new URL('command-line.ts', import.meta.url));
process.exitCode = run(process.argv.slice(2));
