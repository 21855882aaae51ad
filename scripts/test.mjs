// npm test [-- file or folder …]: types, format and lint, then the tests; with arguments only the tests they name.
import { ensureChromium, ensurePackages, runTool } from './setup.mjs';

ensurePackages();
ensureChromium();

const selection = process.argv.slice(2);
if (selection.length === 0) await import('./check.mjs');
runTool('vitest', ['run', ...selection]);
