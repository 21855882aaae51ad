// npm run check: types, imports between folders, format and lint.
import { ensurePackages, runTool } from './setup.mjs';

ensurePackages();
runTool('tsc', ['--noEmit']);
await import('./layers.mjs');
// Biome is deaf to the setting by which the others leave out their colours.
const colors = process.env.NO_COLOR ? ['--colors=off'] : [];
runTool('biome', ['ci', '--error-on-warnings', ...colors, '.']);
