// npm run fix: puts format and import order right.
import { ensurePackages, runTool } from './setup.mjs';

ensurePackages();
runTool('biome', ['check', '--write', '.']);
