// npm run bench [-- file or folder …]: measures against plain code in the same run and prints the ratios.
import { ensureChromium, ensurePackages, runTool } from './setup.mjs';

ensurePackages();
ensureChromium();
runTool('vitest', ['run', '--config', 'vitest.bench.config.ts', ...process.argv.slice(2)]);
