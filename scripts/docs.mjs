// npm run docs: writes the toolkit's documentation to site/.
import { ensurePackages, runTool } from './setup.mjs';

ensurePackages();
runTool('publishDocs', ['--destination=site', ...process.argv.slice(2)]);
