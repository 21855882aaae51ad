#!/usr/bin/env node
// Compiles a project with virtual-DOM components. Without arguments it tells which ones it takes.
import { importSource } from './import-source.mjs';

const { run } = await importSource(new URL('command-line.ts', import.meta.url));
process.exitCode = run(process.argv.slice(2));
