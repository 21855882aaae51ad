#!/usr/bin/env node
// Writes the documentation of the toolkit. Without arguments it tells which ones it takes.
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

const file = fileURLToPath(new URL('command-line.ts', import.meta.url));
const { module } = await runnerImport(file, { configFile: false });
process.exitCode = module.run(process.argv.slice(2));
